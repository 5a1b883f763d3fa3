/*
 * Joins the account's playlists to those stored on this computer: pulling, pushing, linking
 * downloaded files and resolving file references. Nearly all of it is built on one `ground`, whose
 * `term` stands for the time that the customer's account is in use. The sync goes to the windows
 * over the IPC channels, while the returned object serves the other parts of the main process.
 * Control also runs back the other way, since a pull or push calls the functions in `upkeep` for
 * what playlists and songs must do.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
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
import { createStoredWriting } from '../../../cloud/payload/write-stored';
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
import type { DownloadReference } from '../../../cloud/references/download-reference';
import { createFileLookup, createLookupOnDisk } from '../../../cloud/references/file-lookup';
import { buildFileReference, resolveFileReference } from '../../../cloud/references/file-references';
import { createMyMediaCopyDisk } from '../../../host/disk/my-media-disks';
import { createNodeFsPort } from '../../../host/disk/node-ports';
import type { SlideFileReference } from '../../../playlists/channels/ports';
import type { FileReferences } from '../../../playlists/clipboard/slide-clipboard';
import type { MediaSources } from '../../../playlists/issues/download-missing';
import { createStoredLog } from '../../../playlists/reports/stored-log';
import { editedDocument } from '../../../playlists/save/edited-document';
import type { Launch } from '../application/launch';
import type { HeldLibrary } from '../library/downloads';
import { ownMediaFolders } from '../library/my-media';
import type { ComposedStore } from '../library/store';
import type { ComposedVideoSongs } from '../songs/song-conversions';

export interface ComposedCloud {
  readonly shapes: ShapeRepair;
  /** For the playlists that the brand includes. */
  readonly applyPayload: ApplyPayload;
  readonly included: IncludedDetails;
  /** When the customer's data goes: settles once nothing that was begun for them is written any more. */
  readonly leave: AccountTerm['end'];

  // For the playlists.
  readonly fileReferences: FileReferences;
  readonly sources: Pick<
    MediaSources,
    | 'hydrationSettled'
    | 'fetchCloudPlaylist'
    | 'queueStoreRefs'
    | 'queueStockRefs'
    | 'queueServiceMusic'
    | 'downloadUserMedia'
  >;
}

/** What the playlists and songs of this computer do for one that comes from the account; they are made after it. */
export type PlaylistUpkeep = Pick<
  PullPorts,
  'knownLacking' | 'requeueFiles' | 'queuePads' | 'reconcileOrder' | 'isPlaying'
> &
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
  // The one term of this composition. Pull, push and media downloads get it through `ground`, and
  // queueing gets visits of it, so all of them depend on the same term that `leave` ends.
  const term = createAccountTerm(account.request);
  const ground = { playlists, files, userMedia, transact, term, appVersion, log };
  // Looks files up without a check of the disk, and serves what is written and pushed.
  // `filesOnDisk` is also given an existence check, and serves where a reference has to lead to a
  // file here: applying a payload and resolving a reference.
  const knownFiles = createFileLookup(ground);
  const filesOnDisk = createLookupOnDisk(ground, createNodeFsPort().exists);
  const links = createFileLinks({ ...ground, editDocument: editedDocument });
  const shapes = createShapeRepair({ ...ground, editDocument: editedDocument });

  // The media type of the stored file row comes first, and the reference's own `media_type` is
  // read when the row is missing or has none. A file without a row is thus linked by what the
  // reference says.
  const link: StoreQueue['link'] = ({ playlistId, ref, fileId }) => {
    const mediaType = files.getById(fileId)?.mediaType ?? textOrNull(ref.media_type);
    links.linkDownloadedFile(playlistId, ref, fileId, mediaType);
  };
  const storeQueue = areas.store.queueFor({ link, songVideos: upkeep });
  const stock = { load: loadStock };
  // `link` is set beside the store queue's own entries, so that direct queueing links files by the
  // same function that `queueFor` was given.
  const queueing = { playlists, store: { ...storeQueue, link }, stock, downloads, serviceMusic, log };
  // Takes a new visit of the term for each request. One visit kept from composition would tie
  // later requests to the term as it was then.
  const queueingNow = () => queueingDuring(term.visit(), queueing);

  // The pull and the outside callers of `applyPayload` share this one function, so a playlist is
  // stored in the same way whichever of them brings it.
  const applyPayload = createPlaylistApply({ ...ground, lookup: filesOnDisk, songsHere: packages.songsHere });
  const included = createIncludedDetails({ ...ground, queueing, keepPicture: pictures.ensure });
  // The pull of the customer's own media and the push work on the same storage and the same disk
  // port.
  const transfers = { storage, disk: createMyMediaCopyDisk() };
  const folders = ownMediaFolders(shell.app.getPath('userData'));
  const myMedia = createMyMediaPull({ ...ground, ...transfers, links, folders });
  const downloadUserMedia = createUserMediaDownload({
    ...ground,
    myMedia,
    // Asks for the site file at each call, then picks the entry by its id and the version of this
    // app.
    includedPlaylist: async (defaultId) =>
      includedEntry(await readSiteFile('included-playlists.json'), defaultId, appVersion()),
  });

  // One object for both directions: push and pull must go by the same knowledge of which copy of a
  // playlist was last seen.
  const copies = createKnownCopies({ playlists, syncState });
  const readPlaylist = createPlaylistReading(ground);
  // An arrangement that is no longer stored gives null as its name and does not stop the writing.
  const writeStored = createStoredWriting({ playlists, arrangementName: (id) => arrangements.get(id)?.name ?? null });
  // The writer with its lookup already filled in, for the sync and the pull. The push gets
  // `writeStored` and the lookup separately.
  const write = (playlistId: string) => writeStored(playlistId, knownFiles);
  const cloudSync = createCloudSync({
    ...ground,
    copies,
    write,
    push: createPlaylistPush({
      ...ground,
      ...transfers,
      copies,
      readPlaylist,
      lookup: knownFiles,
      writeStored,
      revalidate: upkeep.revalidate,
      // Windows hear of the changed file by the message for cached previews; the file's id stands
      // both as the item and as the only entry of the list.
      tellChanged: (fileId) =>
        controller.push('download-manager:preview-assets-cached', { itemId: fileId, fileIds: [fileId] }),
      newId: randomUUID,
      nowMs: Date.now,
      // Hands on the milliseconds alone, because the timer's promise form takes a value and
      // options as further arguments.
      wait: (ms) => wait(ms),
    }),
    pull: createPlaylistPull({
      ...ground,
      copies,
      readPlaylist,
      applyPayload,
      write,
      myMedia,
      queueing,
      knownLacking: upkeep.knownLacking,
      requeueFiles: upkeep.requeueFiles,
      queuePads: upkeep.queuePads,
      reconcileOrder: upkeep.reconcileOrder,
      isPlaying: upkeep.isPlaying,
      sweepAliases: storeQueue.sweepAliases,
      // Names the pull as the origin of the request, so the log can tell these downloads from
      // others.
      noteQueued: (fileIds) => downloads.logQueueRequest('cloud-pull', fileIds),
    }),
  });
  registerCloudSyncNamespaces({ ipc: channels.ipc, cloudSync, push: controller.push, log });

  return {
    shapes,
    applyPayload,
    included,
    leave: term.end,
    fileReferences: {
      referenceFor: (fileId) => buildFileReference(knownFiles.byId(fileId)),
      // The reference is turned into a record before it is resolved. The answer is null when it
      // leads to no file.
      resolveFileReference: (reference) => resolveFileReference(recordOf(reference), filesOnDisk)?.fileId ?? null,
    },
    sources: {
      hydrationSettled: included.settled,
      // Unwraps the answer to its data; a rejected fetch passes on to the caller.
      fetchCloudPlaylist: async (serverId) => (await fetchPlaylist(serverId, term.visit())).data,
      // References of slides are reshaped by `ofSlide` before they are queued, as the queue
      // functions work on download references.
      queueStoreRefs: (playlistId, refs) => queueStoreDownloads(playlistId, refs.map(ofSlide), queueingNow()),
      queueStockRefs: (playlistId, refs) => queueStockDownloads(playlistId, refs.map(ofSlide), queueingNow()),
      queueServiceMusic: (playlistId, context) => queueServiceMusicDownloads(playlistId, queueingNow(), context),
      downloadUserMedia: (playlistId, wanted, lost) => downloadUserMedia(playlistId, wanted.map(ofSlide), lost),
    },
  };
}

/**
 * Lifts the fields of `fileRef` to the top level, where `slot`, `slideId` and `position` replace
 * any of the same name. An empty `documentFileId` adds no key at all. For example, a `fileRef` of
 * `{ a: 1 }` with slot `x` and slide `s1` becomes `{ a: 1, slot: 'x', slideId: 's1', position:
 * null }`.
 */
const ofSlide = ({ fileRef, slot, slideId, documentFileId }: SlideFileReference): DownloadReference => ({
  ...fileRef,
  slot,
  slideId,
  position: null,
  ...(documentFileId && { documentFileId }),
});
