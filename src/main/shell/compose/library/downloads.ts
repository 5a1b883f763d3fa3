/*
 * Puts together the fetching of store items: access and content lookups, the download manager, its
 * upkeep and the IPC handlers. The content fetcher, item cache and library are built once and
 * shared, so a check from a window and the regular upkeep work on the same stored details. The
 * manager comes before the maintenance and the channels, since both are given it. The handlers are
 * registered during composition, while the manager and the upkeep are set going by start() and
 * ended by stop().
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { reasonOf } from '../../../../shared/log';
import { type AccessPorts, type AccessService, createAccessService } from '../../../access/access-service';
import { createContentFetcher } from '../../../access/content-fetcher';
import { createDenialClassifier } from '../../../access/denial';
import { applyContentAnswer } from '../../../access/item-details/apply-content';
import { createItemCache, type ItemCache } from '../../../access/item-details/item-cache';
import { createItemDetailsReader, type ItemDetailsReader } from '../../../access/item-details/item-details-reader';
import { createDownloadsLibrary, type DownloadsLibrary } from '../../../access/item-details/library-port';
import { projectFileRow } from '../../../db/files/file-wire';
import { type DownloadChannelPorts, registerDownloadNamespaces } from '../../../downloads/channels/register-downloads';
import { createDownloadManager, type DownloadManager } from '../../../downloads/manager';
import type { DownloadPorts } from '../../../downloads/ports';
import { freeSpaceBytes } from '../../../host/disk/forgiving-ports';
import { createNodeFsPort } from '../../../host/disk/node-ports';
import { createFfprobePort } from '../../../host/ffprobe';
import { timers } from '../../../host/timers';
import type { Launch } from '../application/launch';
import { composeAliasApplier } from './file-aliases';
import type { LibraryGround } from './library-ground';
import { composeMaintenance } from './maintenance';
import { ownMediaFolders } from './my-media';

export interface ComposedDownloads {
  readonly manager: DownloadManager;
  /** What the customer may do with the store's items, and what those hold. */
  readonly access: AccessService;
  readonly content: ReturnType<typeof createContentFetcher>;
  readonly items: ItemCache;
  readonly itemDetails: ItemDetailsReader;
  readonly library: DownloadsLibrary;
  /** For another customer. */
  forgetItemChecks(): void;
  start(): void;
  /** For a quit. */
  stop(): void;
}

/** What the areas above the downloads are put together over. */
export interface HeldLibrary extends LibraryGround {
  readonly downloads: ComposedDownloads;
}

/** What this computer fetches from the store, and the windows' way to it. */
export function composeDownloads(
  launch: Launch,
  ground: LibraryGround,
  {
    isServiceActive,
    isNeededOnAir,
    onDiagnosticsRequest,
  }: Pick<DownloadPorts, 'isServiceActive'> &
    Pick<DownloadChannelPorts, 'isNeededOnAir'> &
    Pick<AccessPorts, 'onDiagnosticsRequest'>,
): ComposedDownloads {
  const { online, repositories, packages, pictures, serviceMusic } = ground;
  const { db } = ground.database;
  const { shell, channels, controller, log } = launch;
  const { files, access: heldItems, catalogueCache } = repositories;
  const userData = shell.app.getPath('userData');
  // Access and content lookups both go out through this one request function of the online part.
  const api = { request: online.downloads.apiRequest };
  const { isAuthenticated } = online.authManager;

  const access = createAccessService({ api, nowMs: Date.now, onDiagnosticsRequest, log });
  const content = createContentFetcher({ api });
  const items = createItemCache(catalogueCache);
  const library = createDownloadsLibrary({
    transact: db.transaction,
    access: heldItems,
    catalogue: catalogueCache,
    items,
  });

  // The manager and the maintenance receive this same object, so both go by one clock, one timer
  // source and one downloads root. The access service is spread to gain classifyDenial, and a
  // spread copies own properties only: methods on a prototype would be lost here.
  const ports: DownloadPorts = {
    files,
    projectRow: projectFileRow,
    reports: repositories.playbackReports,
    slides: repositories.playlists,
    library,
    transact: db.transaction,
    access: { ...access, classifyDenial: createDenialClassifier(content) },
    content,
    http: online.downloads,
    images: pictures,
    songPackages: packages.landing,
    feeds: { loadStock: online.loadStock, serviceMusic },
    moveToNewFiles: composeAliasApplier(repositories, ground.database, log),
    disk: createNodeFsPort(),
    downloadsRoot: join(userData, 'downloads'),
    ownMedia: ownMediaFolders(userData),
    freeSpaceBytes,
    probe: createFfprobePort(log),
    nowMs: Date.now,
    after: timers.after,
    isAuthenticated,
    isServiceActive,
    push: controller.push,
    log,
  };
  const manager = createDownloadManager(ports);
  const maintenance = composeMaintenance(launch, ground, { manager, items }, ports);
  const { aliases } = manager;

  const panelCheck = registerDownloadNamespaces({
    ipc: channels.ipc,
    manager,
    files,
    songs: packages.itemSongs,
    // Applying the answer is awaited before it is returned, so a window hears of the item only
    // after the stored details and aliases have been dealt with. If the fetch fails, nothing is
    // applied and the failure goes on to the caller. The last argument tells this route from the
    // 'daily-check' of the maintenance.
    async checkItem(itemId) {
      const answer = await content.fetchContent(itemId);
      await applyContentAnswer({ aliases, library, log }, answer, itemId, 'item-view');
      return answer;
    },
    resolveImages: pictures.resolveMany,
    serviceMusicFeed: serviceMusic,
    isNeededOnAir,
    showSaveDialog: shell.dialogs.showSaveDialog,
    // Writes UTF-8 and replaces a file that already stands at the path.
    writeTextFile: (path, text) => writeFile(path, text),
    nowMs: Date.now,
    log,
  });

  return {
    manager,
    access,
    content,
    items,
    itemDetails: createItemDetailsReader({
      cache: catalogueCache,
      library: heldItems,
      items,
      content,
      aliases,
      isAuthenticated,
      log,
    }),
    library,
    forgetItemChecks: panelCheck.forgetAll,
    // Returns without waiting for the work it sets off. The feed is primed from disk before its
    // load is asked for, so the stored state is taken up ahead of the service's answer.
    start() {
      serviceMusic.primeFromDisk();
      // A failed start of the manager is logged and holds up nothing: the feed, the stock check
      // and the maintenance below go ahead regardless.
      manager.start().catch((failure) => log.error('downloads.start-failed', { reason: reasonOf(failure) }));
      // The load reports a problem as its resolved value: null means there is nothing to tell, and
      // anything else is logged as the reason.
      void serviceMusic.load().then((reason) => {
        if (reason !== null) log.warn('service-music.feed.load-failed', { reason });
      });
      void manager.refreshChangedStockMedia('launch');
      maintenance.start();
    },
    // The upkeep goes first because its sweeps call into the manager, for instance to clean up
    // preview clips.
    stop() {
      maintenance.stop();
      manager.leave();
    },
  };
}
