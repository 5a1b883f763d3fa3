/*
 * Joins the account's playlists to the files on this computer: payloads are applied, slides are
 * linked to their files, and missing files are queued for download. The pieces share one
 * transaction function, one log and the same repositories. Downloads come back in two ways: the
 * store queue calls `link` with the playlist and the reference it was queued for, while the
 * listener for completed files knows just the file and relinks slides by it. Fetching a playlist
 * is tied to the account's term, so that an answer which arrives too late is not used.
 */
import { reasonOf } from '../../../shared/log';
import { recordOf, textOrNull } from '../../../shared/values/json';
import { createFileLinks, type FileLinks } from '../../cloud/link/link-file';
import { createShapeRepair, type ShapeRepair } from '../../cloud/link/repair-shapes';
import { createFileLookup, createLookupOnDisk } from '../../cloud/payload/file-lookup';
import { buildFileReference, resolveFileReference } from '../../cloud/payload/file-references';
import { type AccountTerm, createAccountTerm } from '../../cloud/pull/account-term';
import { type ApplyPayload, createPlaylistApply } from '../../cloud/pull/apply-payload';
import { cloudPlaylistFromAnswer } from '../../cloud/pull/cloud-playlist';
import type { DownloadReference } from '../../cloud/pull/download-reference';
import type { StoreQueue } from '../../cloud/queue/ports';
import { queueServiceMusicDownloads } from '../../cloud/queue/service-music';
import { queueStockDownloads } from '../../cloud/queue/stock-items';
import { queueStoreDownloads } from '../../cloud/queue/store-items';
import type { Db } from '../../db/db';
import type { DownloadManager } from '../../downloads/manager';
import { createNodeFsPort } from '../../host/disk/node-ports';
import type { FileQueue, SlideFileReference } from '../../playlists/channels/ports';
import type { FileReferences } from '../../playlists/clipboard/slide-clipboard';
import type { MediaSources } from '../../playlists/issues/download-missing';
import { createStoredLog } from '../../playlists/reports/stored-log';
import { editedDocument } from '../../playlists/save/edited-document';
import type { Launch } from './before-ready';
import type { LibraryOfDownloads } from './download-parts';
import type { Online } from './online';
import type { Repositories } from './repositories';
import type { ComposedVideoSongs } from './song-conversions';
import type { ComposedStore } from './store';

/**
 * The first four serve the pulling and linking of playlists; the last three are narrow ports that
 * the playlist modules take, cut down to the calls they need.
 */
export interface ComposedCloud {
  readonly applyPayload: ApplyPayload;
  readonly links: FileLinks;
  readonly shapes: ShapeRepair;
  /** Ends when the customer's data goes: a pull that was begun before must not write. */
  readonly term: AccountTerm;

  // For the playlists.
  readonly fileReferences: FileReferences;
  readonly queue: Pick<FileQueue, 'queueStoreRefs' | 'queueStockRefs'>;
  readonly sources: Pick<MediaSources, 'fetchCloudPlaylist' | 'queueServiceMusic'>;
}

/** The playlists of the account, and the files that they name. */
export function composeCloud(
  launch: Launch,
  { account, loadStock }: Online,
  { playlists, files, userMedia }: Repositories,
  { transaction: transact, afterCommit }: Db,
  downloads: DownloadManager,
  { songs, serviceMusic }: Pick<LibraryOfDownloads, 'songs' | 'serviceMusic'>,
  fromStore: ComposedStore,
  songVideos: Pick<ComposedVideoSongs, 'routedVideos' | 'queuePackage'>,
): ComposedCloud {
  const log = createStoredLog(launch.log, afterCommit);
  // Two lookups over the same records. This one can also ask whether a file exists on disk, and it
  // serves where a reference must lead to a usable file. The next has no such check and serves
  // where a reference is written out from what is recorded.
  const lookup = createLookupOnDisk({ files, userMedia }, createNodeFsPort().exists);
  const written = createFileLookup({ files, userMedia });
  // File links and shape repair get the same parts, so both edit documents in the same way and
  // within the same transactions.
  const linking = { playlists, files, transact, editDocument: editedDocument, log };
  const links = createFileLinks(linking);
  const shapes = createShapeRepair(linking);
  const term = createAccountTerm();

  // The stored file's media type wins. The reference's own is taken when the file has no record or
  // no type, and if that is no text either, null is passed on.
  const link: StoreQueue['link'] = ({ playlistId, ref, fileId }) => {
    const mediaType = files.getById(fileId)?.mediaType ?? textOrNull(ref.media_type);
    links.linkDownloadedFile(playlistId, ref, fileId, mediaType);
  };
  // The store gets `link` while its queue is built, and it is set again after the spread so that
  // this very function is the one in the queue.
  const store = { ...fromStore.queueFor({ link, songVideos }), link };
  const stock = { load: loadStock };
  const queueing = { playlists, store, stock, downloads, serviceMusic, log };

  // Runs for each completed file, also for one that no slide waits for: then the count is 0 and
  // nothing is logged. A failure is logged here and does not travel on into the download manager.
  downloads.onFileComplete((fileId) => {
    try {
      const slides = shapes.relinkCompletedFile(fileId);
      if (slides > 0) log.event('playlists.slide-shape.relinked', { fileId, slides });
    } catch (failure) {
      log.warn('playlists.slide-shape.relink-failed', { fileId, error: reasonOf(failure) });
    }
  });

  return {
    applyPayload: createPlaylistApply({
      playlists,
      lookup,
      transact,
      holdsSong: songs.itemSongs.holdsSong,
      log,
    }),
    links,
    shapes,
    term,
    fileReferences: {
      referenceFor: (fileId) => buildFileReference(written.byId(fileId)),
      // The reference may be of any shape, so it is made a record first; null answers that no file
      // was found for it.
      resolveFileReference: (reference) => resolveFileReference(recordOf(reference), lookup)?.fileId ?? null,
    },
    queue: {
      queueStoreRefs: (playlistId, refs) => queueStoreDownloads(playlistId, refs.map(ofSlide), queueing),
      queueStockRefs: (playlistId, refs) => queueStockDownloads(playlistId, refs.map(ofSlide), queueing),
    },
    sources: {
      // The term is taken before the request and checked after it. If the customer's data went
      // while the answer was on its way, the check stops the answer from being returned. The id is
      // encoded, so "a/b" stays one path segment, "a%2Fb".
      async fetchCloudPlaylist(serverId) {
        const assertCurrent = term.begin();
        const answer = await account.request(`/playlists/${encodeURIComponent(serverId)}`);
        assertCurrent();
        return cloudPlaylistFromAnswer(answer, serverId).data;
      },
      queueServiceMusic: (playlistId, context) => queueServiceMusicDownloads(playlistId, queueing, context),
    },
  };
}

/**
 * A slide's reference carries no position, hence the null. Slot and slide id stand after the
 * spread and so win over fields of the same name in the file reference.
 */
const ofSlide = ({ fileRef, slot, slideId }: SlideFileReference): DownloadReference => ({
  ...fileRef,
  slot,
  slideId,
  position: null,
});
