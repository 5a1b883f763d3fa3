import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { reasonOf } from '../../../../shared/log';
import { recordOf, textOrNull } from '../../../../shared/values/json';
import { includedEntry } from '../../../auth/included/included-entry';
import { type AccountTerm, createAccountTerm } from '../../../cloud/account/account-term';
import { createPlaylistReading, fetchPlaylist } from '../../../cloud/account/cloud-playlist';
import { createKnownCopies } from '../../../cloud/account/known-copies';
import { registerCloudSyncNamespaces } from '../../../cloud/channels/register-cloud-sync';
import { createCloudSync } from '../../../cloud/cloud-sync';
import { createIncludedDetails, type IncludedDetails } from '../../../cloud/included/included-details';
import { createFileLinks } from '../../../cloud/link/link-file';
import { createShapeRepair, type ShapeRepair } from '../../../cloud/link/repair-shapes';
import type { DownloadReference } from '../../../cloud/payload/download-reference';
import { createFileLookup, createLookupOnDisk } from '../../../cloud/payload/file-lookup';
import { buildFileReference, resolveFileReference } from '../../../cloud/payload/file-references';
import { type ApplyPayload, createPlaylistApply } from '../../../cloud/pull/apply-payload';
import { createUserMediaDownload } from '../../../cloud/pull/download-user-media';
import { createMyMediaPull } from '../../../cloud/pull/my-media';
import { createPlaylistPull, type PullPorts } from '../../../cloud/pull/pull-playlist';
import { createPlaylistPush, type PushPorts } from '../../../cloud/push/push-playlist';
import type { StoreQueue } from '../../../cloud/queue/ports';
import { queueingDuring } from '../../../cloud/queue/queueing';
import { queueServiceMusicDownloads } from '../../../cloud/queue/service-music';
import { queueStockDownloads } from '../../../cloud/queue/stock-items';
import { queueStoreDownloads } from '../../../cloud/queue/store-items';
import { createMyMediaCopyDisk } from '../../../host/disk/my-media-disks';
import { createNodeFsPort } from '../../../host/disk/node-ports';
import type { FileQueue, SlideFileReference } from '../../../playlists/channels/ports';
import type { FileReferences } from '../../../playlists/clipboard/slide-clipboard';
import type { MediaSources } from '../../../playlists/issues/download-missing';
import { createStoredLog } from '../../../playlists/reports/stored-log';
import { editedDocument } from '../../../playlists/save/edited-document';
import type { Launch } from '../application/before-ready';
import type { HeldLibrary } from '../library/downloads';
import { ownMediaFolders } from '../library/my-media';
import type { ComposedStore } from '../library/store';
import type { ComposedVideoSongs } from '../songs/song-conversions';

export interface ComposedCloud {
  readonly shapes: ShapeRepair;
  /** Only now that the file is here is it known what it is: slides may have taken a sound for a picture. */
  mendSlidesPlaying(fileId: string): void;
  /** For the playlists that the brand includes. */
  readonly applyPayload: ApplyPayload;
  readonly included: IncludedDetails;
  /** When the customer's data goes: settles once nothing that was begun for them is written any more. */
  readonly leave: AccountTerm['end'];

  // For the playlists.
  readonly fileReferences: FileReferences;
  readonly queue: Pick<FileQueue, 'queueStoreRefs' | 'queueStockRefs'>;
  readonly sources: Pick<
    MediaSources,
    'hydrationSettled' | 'fetchCloudPlaylist' | 'queueServiceMusic' | 'downloadUserMedia'
  >;
}

/** What the playlists and songs of this computer do for one that comes from the account; they are made after it. */
export type PlaylistUpkeep = Pick<PullPorts, 'requeueFiles' | 'queuePads' | 'reconcileOrder' | 'isPlaying'> &
  Pick<PushPorts, 'revalidate'> &
  Pick<ComposedVideoSongs, 'routedVideos' | 'queuePackage'>;

/** The playlists of the account, the files that they name, and the windows' way to them. */
export function composeCloud(
  launch: Launch,
  areas: HeldLibrary & { readonly store: ComposedStore },
  upkeep: PlaylistUpkeep,
): ComposedCloud {
  const { packages, serviceMusic, pictures } = areas;
  const { account, storage, loadStock, readSiteFile } = areas.online;
  const { playlists, files, userMedia, arrangements, syncState } = areas.repositories;
  const { transaction: transact, afterCommit } = areas.database.db;
  const { manager: downloads } = areas.downloads;
  const { shell, channels, controller, appVersion } = launch;
  const log = createStoredLog(launch.log, afterCommit);
  const lookup = createLookupOnDisk({ files, userMedia }, createNodeFsPort().exists);
  const written = createFileLookup({ files, userMedia });
  const linking = { playlists, files, transact, editDocument: editedDocument, log };
  const links = createFileLinks(linking);
  const shapes = createShapeRepair(linking);
  const term = createAccountTerm(account.request);

  const link: StoreQueue['link'] = ({ playlistId, ref, fileId }) => {
    const mediaType = files.getById(fileId)?.mediaType ?? textOrNull(ref.media_type);
    links.linkDownloadedFile(playlistId, ref, fileId, mediaType);
  };
  const storeQueue = areas.store.queueFor({ link, songVideos: upkeep });
  const stock = { load: loadStock };
  const queueing = { playlists, store: { ...storeQueue, link }, stock, downloads, serviceMusic, log };
  const queueingNow = () => queueingDuring(term.visit(), queueing);

  const applyPayload = createPlaylistApply({
    playlists,
    userMedia,
    lookup,
    transact,
    holdsSong: packages.itemSongs.holdsSong,
    log,
  });
  const included = createIncludedDetails({ playlists, queueing, term, keepPicture: pictures.ensure, log });
  const ownFiles = { playlists, files, userMedia, transact, storage, disk: createMyMediaCopyDisk(), term, log };
  const folders = ownMediaFolders(shell.app.getPath('userData'));
  const myMedia = createMyMediaPull({ ...ownFiles, links, folders });
  const downloadUserMedia = createUserMediaDownload({
    ...ownFiles,
    myMedia,
    includedPlaylist: async (defaultId) =>
      includedEntry(await readSiteFile('included-playlists.json'), defaultId, appVersion()),
  });

  const inAccount = {
    readPlaylist: createPlaylistReading({ playlists, appVersion, log }),
    copies: createKnownCopies({ playlists, syncState }),
  };
  const cloudSync = createCloudSync({
    ...{ playlists, copies: inAccount.copies, term, appVersion, log },
    push: createPlaylistPush({
      ...{ ...ownFiles, ...inAccount },
      lookup: written,
      arrangementName: (id) => arrangements.get(id)?.name ?? null,
      revalidate: upkeep.revalidate,
      appVersion,
      newId: randomUUID,
      nowMs: Date.now,
      wait: (ms) => wait(ms),
    }),
    pull: createPlaylistPull({
      ...{ ...upkeep, ...inAccount },
      ...{ playlists, files, term, applyPayload, myMedia, queueing, appVersion, log },
      sweepAliases: storeQueue.sweepAliases,
      noteQueued: (fileIds) => downloads.logQueueRequest('cloud-pull', fileIds),
    }),
  });
  registerCloudSyncNamespaces({ ipc: channels.ipc, cloudSync, push: controller.push, log });

  return {
    shapes,
    mendSlidesPlaying(fileId) {
      try {
        const slides = shapes.relinkCompletedFile(fileId);
        if (slides > 0) log.event('playlists.slide-shape.relinked', { fileId, slides });
      } catch (failure) {
        log.warn('playlists.slide-shape.relink-failed', { fileId, error: reasonOf(failure) });
      }
    },
    applyPayload,
    included,
    leave: term.end,
    fileReferences: {
      referenceFor: (fileId) => buildFileReference(written.byId(fileId)),
      resolveFileReference: (reference) => resolveFileReference(recordOf(reference), lookup)?.fileId ?? null,
    },
    queue: {
      queueStoreRefs: (playlistId, refs) => queueStoreDownloads(playlistId, refs.map(ofSlide), queueingNow()),
      queueStockRefs: (playlistId, refs) => queueStockDownloads(playlistId, refs.map(ofSlide), queueingNow()),
    },
    sources: {
      hydrationSettled: included.settled,
      fetchCloudPlaylist: async (serverId) => (await fetchPlaylist(serverId, term.visit())).data,
      queueServiceMusic: (playlistId, context) => queueServiceMusicDownloads(playlistId, queueingNow(), context),
      downloadUserMedia: (playlistId, wanted, lost) => downloadUserMedia(playlistId, wanted.map(ofSlide), lost),
    },
  };
}

const ofSlide = ({ fileRef, slot, slideId, documentFileId }: SlideFileReference): DownloadReference => ({
  ...fileRef,
  ...{ slot, slideId, position: null },
  ...(documentFileId && { documentFileId }),
});
