/*
 * Builds the download manager from the application's own repositories, access service, transfers
 * and disk, over a database and folders in a temporary directory. Requests go to the service at
 * the given origin, whereas previews, images, feeds and free space are answered by stubs. The two
 * file lists are made once; a fetch queues them and waits until the stored rows show that enough
 * files have completed.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createNetwork } from '../../src/desktop/os/network/network';
import { createAccessService } from '../../src/main/access/access-service';
import { createContentFetcher } from '../../src/main/access/content-fetcher';
import { createDenialClassifier } from '../../src/main/access/denial';
import { createItemCache } from '../../src/main/access/item-details/item-cache';
import { createDownloadsLibrary } from '../../src/main/access/item-details/library-port';
import { createAccessRepository } from '../../src/main/db/access/access-repository';
import { createCatalogueCacheRepository } from '../../src/main/db/caches/catalogue-cache-repository';
import { openDatabase } from '../../src/main/db/connection';
import { createFileRepository } from '../../src/main/db/files/file-repository';
import { projectFileRow } from '../../src/main/db/files/file-wire';
import { applyBaseline } from '../../src/main/db/migrations/migration-files';
import { createPlaybackReportRepository } from '../../src/main/db/playback/playback-report-repository';
import { createPlaylistRepository } from '../../src/main/db/playlists/playlist-repository';
import { createArrangementRepository } from '../../src/main/db/songs/arrangement-repository';
import { createDownloadManager } from '../../src/main/downloads/manager';
import { createNodeFsPort } from '../../src/main/host/disk/node-ports';
import { createTransferDisk } from '../../src/main/host/disk/transfer-disk';
import { letHeapGrow } from '../../src/main/host/heap';
import { timers } from '../../src/main/host/timers';
import { createFileTransfers } from '../../src/main/network/file-transfers';
import { composeSongPackages } from '../../src/main/shell/compose/library/song-packages';
import { silentLog } from '../../src/shared/log';
import { itemFilesFromWire } from '../../src/shared/store/item-file';

/** The application's download queue over a profile of its own; `fetchAll` fetches the store's films once, and its song. */
export function openQueue(origin: string, files: number, bytes: number, { withSong = false } = {}) {
  letHeapGrow();
  const folder = mkdtempSync(join(tmpdir(), 'bench-download-'));
  // An exit handler can only do synchronous work, hence the synchronous removal.
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  // The failure is thrown with its reason, since the log given here is silent.
  const { db, sqlite } = openDatabase(join(folder, 'profile.db'), silentLog, (failure) => {
    throw new Error(failure.reason);
  });
  applyBaseline(sqlite);

  const ports = { db };
  const rows = createFileRepository(ports);
  const access = createAccessRepository(ports);
  const catalogue = createCatalogueCacheRepository(ports);
  const request = async (path: string): Promise<unknown> => (await fetch(origin + path)).json();
  // Takes the first `/v2/me` out of a path before it is fetched, so `/v2/me/files` is asked of the
  // origin as `/files`. The manager's own `apiRequest` below passes its paths on unchanged.
  const api = { request: (path: string) => request(path.replace('/v2/me', '')) };
  const content = createContentFetcher({ api });
  const items = createItemCache(catalogue);
  const songs = composeSongPackages({ files: rows, arrangements: createArrangementRepository(ports) });
  const manager = createDownloadManager({
    files: rows,
    projectRow: projectFileRow,
    reports: createPlaybackReportRepository(ports),
    slides: createPlaylistRepository(ports),
    library: createDownloadsLibrary({ transact: db.transaction, access, catalogue, items }),
    transact: db.transaction,
    access: {
      ...createAccessService({ api, nowMs: Date.now, onDiagnosticsRequest: () => undefined, log: silentLog }),
      classifyDenial: createDenialClassifier(content),
    },
    content,
    http: {
      apiRequest: request,
      fetchPreviewUrl: async () => null,
      ...createFileTransfers({
        client: createNetwork({}),
        disk: createTransferDisk(),
        after: timers.after,
        now: () => performance.now(),
      }),
    },
    images: { ensure: async () => null, refreshMany: async () => undefined, resolve: () => null },
    songPackages: songs.landing,
    feeds: {
      loadStock: async () => null,
      serviceMusic: { load: async () => undefined, getItems: () => [] },
    },
    moveToNewFiles: async () => ({ applied: 0, merged: 0, slidesTouched: 0, playlistIds: [], orphanedPaths: [] }),
    disk: createNodeFsPort(),
    downloadsRoot: join(folder, 'downloads'),
    ownMedia: { copies: join(folder, 'copies'), pulled: join(folder, 'pulled') },
    freeSpaceBytes: () => null,
    probe: { duration: async () => 60 },
    nowMs: Date.now,
    after: timers.after,
    // These two answers hold for the whole run: signed in, and no service on air.
    isAuthenticated: () => true,
    isServiceActive: () => false,
    push: () => undefined,
    log: silentLog,
  });

  // `NOTHING_MORE` is declared further down, at module level. It is there for a caller that has
  // imported this module, but a call while the module is still loading would throw.
  const item = { ...{ variantId: null, type: 'product', title: 'Item', variantTitle: null }, ...NOTHING_MORE };
  // The id is the filename without its ending and without an optional `-standard`: `file3.mp4`
  // becomes `file3`, and `song-standard.zip` becomes `song`. The extension is the last three
  // characters, so names given here need an ending of exactly three.
  const listed = (names: readonly string[]) =>
    itemFilesFromWire(
      names.map((filename) => ({
        id: filename.replace(/(-standard)?\.\w+$/, ''),
        filename,
        extension: filename.slice(-3),
        size: bytes,
        media: { type: 'video' },
        access: { permissions: ['download'] },
      })),
    );
  const films = listed(Array.from({ length: files }, (_, index) => `file${index}.mp4`));
  // The list stays empty without the song, so its length can be added to that of the films in
  // either case.
  const songPacks = listed(withSong ? ['song-standard.zip'] : []);
  return {
    folder,
    async fetchAll(): Promise<void> {
      // Listens before anything is queued, or the event of a quick download could pass unheard.
      const idle = new Promise<void>((resolve) => {
        const stop = manager.onEvent('download-manager:processing-complete', () => {
          // The event can come when the films are done and the song is not yet queued. With 12
          // films and the song, 12 completed rows keep it waiting and 13 resolve it. The count is
          // taken from the stored rows, so files that an earlier fetch completed count as well
          // while their rows remain.
          if (rows.getStats().completed < films.length + songPacks.length) return;
          stop();
          resolve();
        });
      });
      await manager.queueDownload({ ...item, productId: 'prod' }, films);
      if (withSong) await manager.queueDownload({ ...item, productId: 'song' }, songPacks);
      await idle;
    },
    removeAll: () => void manager.deleteAllDownloads(),
  };
}

const NOTHING_MORE = { thumbnail: null, storeId: null, storeTitle: null, detail: null };
