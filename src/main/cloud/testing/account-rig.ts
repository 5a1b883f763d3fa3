/*
 * Plays the account's service and the computers that sync with it, all in memory.
 * `createTestAccount` holds the playlists and the files; `createAccountRig` wires the sync code of
 * one computer to it, and several rigs may share one account. Requests go through the account term
 * to `account.request`, which notes and answers them, while contents move through `storage`
 * between the computer's `disk` and `account.files`. As a content is its own hash, one string
 * serves as both and can be followed from disk to account and back. Tests steer a run through the
 * fields of `account` and `computer`, which are read anew at each call.
 */
import { recordOf } from '../../../shared/values/json';
import { createSyncStateRepository } from '../../db/caches/sync-state-repository';
import { createPlaylistIssues } from '../../playlists/issues/playlist-issues';
import { type AccountRequest, createAccountTerm } from '../account/account-term';
import { type CloudPlaylist, createPlaylistReading } from '../account/cloud-playlist';
import { createKnownCopies } from '../account/known-copies';
import { createCloudSync } from '../cloud-sync';
import { createIncludedDetails } from '../included/included-details';
import { createStoredWriting } from '../payload/write-stored';
import { createPlaylistApply } from '../pull/apply-payload';
import { createUserMediaDownload } from '../pull/download-user-media';
import { createMyMediaPull } from '../pull/my-media';
import { createPlaylistPull } from '../pull/pull-playlist';
import { createPlaylistPush } from '../push/push-playlist';
import type { StoreQueue } from '../queue/ports';
import { createFileLookup, createLookupOnDisk } from '../references/file-lookup';
import { buildFileReference } from '../references/file-references';
import { createPullRig } from './pull-rig';

export type TestAccount = ReturnType<typeof createTestAccount>;

/** The operator's account as their computers see it. A file's content is its own hash. */
export function createTestAccount() {
  // By id, each as the last PUT left it, or as a test placed it.
  const playlists = new Map<string, unknown>();
  // Content by hash. An upload stores under the hash in its URL what the disk holds, so the two
  // differ if the disk changed after the upload was requested.
  const files = new Map<string, string>();
  /** What was asked of it, in turn. */
  const asked: string[] = [];
  const account = {
    playlists,
    files,
    asked,
    /** Answers in its place, or fails; undefined leaves the answer to it. */
    instead: (_path: string, _body: unknown): unknown => undefined,
    request: (async (path, { method = 'GET', body } = {}) => {
      // Noted before the answer, so that a request that fails is in the list too.
      asked.push(`${method} ${path}`);
      // Null from `instead` leaves the answer to the account just as undefined does. A promise
      // counts as an answer, whatever it resolves to. If `instead` throws, the playlists stay as
      // they were.
      return account.instead(path, body) ?? answer(method, path, recordOf(body));
    }) as AccountRequest,
  };

  // The fixed paths are matched whatever the method is; any other path is taken for that of one
  // playlist.
  function answer(method: string, path: string, body: Readonly<Record<string, unknown>>): unknown {
    const hashes = Array.isArray(body.hashes) ? body.hashes.map(String) : [];
    switch (path) {
      case '/playlists':
        return { playlists: [...playlists].map(([id, playlist]) => ({ id, ...recordOf(playlist) })) };
      case '/files/check':
        return { existing: hashes.filter((hash) => files.has(hash)).map((hash) => ({ hash })) };
      case '/files/upload-request':
        // `putFile` cuts the `put:` off again to learn the hash: `put:sun` stores under `sun`.
        return { upload_method: 'put', upload_url: `put:${body.hash}` };
      case '/files/upload-confirm':
        return {};
      case '/files/download-urls':
        // Each hash asked for lands in exactly one of the two lists. The URL is the bare hash, by
        // which `downloadToFile` finds the content.
        return {
          files: hashes.filter((hash) => files.has(hash)).map((hash) => ({ hash, url: hash })),
          expired: hashes.filter((hash) => !files.has(hash)),
        };
    }
    const id = decodeURIComponent(path.slice('/playlists/'.length));
    // The trip through JSON copies the body as the wire would: later changes to the sender's
    // object don't reach the account, and undefined fields are gone. `updated_at` comes last, so
    // it replaces one in the body, and it is the same after every PUT.
    if (method === 'PUT') playlists.set(id, JSON.parse(JSON.stringify({ ...body, updated_at: 1_750_000_000 })));
    if (method === 'DELETE') playlists.delete(id);
    // Only a GET is refused for an unknown id. A DELETE of one passes, and its answer has no
    // playlist in it.
    if (method === 'GET' && !playlists.has(id)) throw refusal(404, 'not_found', '');
    return { playlist: playlists.get(id) };
  }
  return account;
}

/** A refusal of the service's. */
export const refusal = (statusCode: number, code: string, detail: string) =>
  Object.assign(new Error(`HTTP ${statusCode}`), {
    statusCode,
    problemDetail: { type: `https://api.example/errors/${code}`, detail },
  });

/** One of the operator's computers: a real database, over a disk in memory where a file's content is its own hash. */
export function createAccountRig(account: TestAccount) {
  const rig = createPullRig();
  const { playlists, files, userMedia, log, transact } = rig;
  // Content by path. Unlike in the pull rig, where every path counts as present, a file has to be
  // in here to exist.
  const disk = new Map<string, string>();
  const contentOf = (path: string): string => {
    const content = disk.get(path);
    if (content === undefined) throw new Error(`ENOENT: ${path}`);
    return content;
  };
  // The object is changed in place, and the functions below look into it when they run, so a test
  // can set a field between two steps.
  const computer = {
    appVersion: '3.0.0',
    playing: '',
    /** Files that the windows were told to show anew. */
    toldChanged: [] as string[],
    /** Milliseconds that were waited, in turn. */
    waits: [] as number[],
    included: null as CloudPlaylist | null,
    /** Runs before each transfer; throws for one that fails. */
    beforeTransfer: (_url: string): void => undefined,
  };
  // Wrapped, so that a test may still replace `account.request` after the rig is made.
  const term = createAccountTerm((path, options) => account.request(path, options));
  const storage = {
    async putFile(url: string, path: string) {
      // Comes before the content moves: a transfer that fails here leaves the account without the
      // file.
      computer.beforeTransfer(url);
      account.files.set(url.slice('put:'.length), contentOf(path));
    },
    async putPart(url: string, path: string, start: number, end: number) {
      computer.beforeTransfer(url);
      // `end` is the last character that belongs to the part: 0 to 3 gives four characters,
      // `slice(0, 4)`. The part isn't put together in `account.files`; its range is noted among
      // the requests.
      const part = contentOf(path).slice(start, end + 1);
      account.asked.push(`${start}-${end}`);
      return `tag-${part}`;
    },
    async downloadToFile(url: string, path: string) {
      computer.beforeTransfer(url);
      // A URL the account has no file for is written as the content itself, so a download needs no
      // file to be placed there first.
      disk.set(path, account.files.get(url) ?? url);
    },
  };
  // What the parts of the sync share. They have to get the same database, disk and term, or one
  // wouldn't see what another did.
  const ground = {
    playlists,
    files,
    userMedia,
    transact,
    storage,
    term,
    log,
    disk: {
      sizeOf: async (path: string) => disk.get(path)?.length ?? null,
      hash: async (path: string) => contentOf(path),
      rename(from: string, to: string) {
        // Reads the source first, so a missing one throws before either path is touched.
        disk.set(to, contentOf(from));
        disk.delete(from);
      },
      removeFile: (path: string) => void disk.delete(path),
    },
    appVersion: () => computer.appVersion,
  };
  const syncState = createSyncStateRepository(rig.ports);
  const copies = createKnownCopies({ playlists, syncState });
  // Asks the disk: a file of the operator's own that has a row but no content left counts as
  // missing, and a pull fetches it again.
  const lookup = createLookupOnDisk({ files, userMedia }, (path) => disk.has(path));
  // No song is here for `applyPayload`, whatever is in the pull rig's `songs`; those count for the
  // rig's `apply`.
  const songsHere = () => () => false;
  const applyPayload = createPlaylistApply({ playlists, userMedia, lookup, transact, songsHere, log });
  const folders = { copies: '/profile/copies', pulled: '/profile/pulled' };
  const myMedia = createMyMediaPull({ ...ground, links: rig, folders });
  const readPlaylist = createPlaylistReading(ground);
  // Store items and requeued files share this list, in the order they were asked for.
  const queued: string[] = [];
  const queueItem: StoreQueue['queueItem'] = async ({ itemId }) => {
    queued.push(itemId);
    return { queued: 1, fileIds: [itemId] };
  };
  const queueing = {
    playlists,
    log,
    store: { queueItem, createStockStub: async () => null, link: () => undefined },
    stock: { load: async () => ({ categories: [] }) },
    downloads: { queueStockDownload: async () => ({ fileId: '' }) },
    serviceMusic: { hasItems: () => false, load: async () => null, getItems: () => [] },
  };
  const downloadUserMedia = createUserMediaDownload({
    ...ground,
    myMedia,
    includedPlaylist: async () => computer.included,
  });
  const nothing = async () => ({ queued: 0, fileIds: [] });
  const issues = createPlaylistIssues({
    ...rig,
    ...rig.order,
    lookAgain: () => undefined,
    fileExists: (path) => disk.has(path),
    holdsSong: () => false,
    songs: { openViews: () => () => null },
    openSongs: () => () => null,
    refs: { referenceFor: (fileId) => buildFileReference(files.getById(fileId)) },
    sources: {
      hydrationSettled: async () => undefined,
      fetchCloudPlaylist: async () => null,
      requeueFiles: async () => ({ queuedCount: 0, queuedFileIds: [] }),
      queueStoreRefs: nothing,
      queueStockRefs: nothing,
      queueServiceMusic: nothing,
      queueMissingCoverage: nothing,
      queueFullMixes: nothing,
      // The position is null, so the slide is to be found by its id alone.
      downloadUserMedia: (playlistId, wanted, lost) =>
        downloadUserMedia(
          playlistId,
          wanted.map(({ fileRef, slot, slideId }) => ({ ...fileRef, slot, slideId, position: null })),
          lost,
        ),
    },
  });
  const writeStored = createStoredWriting({ playlists, arrangementName: () => null });
  // Asks the rows and not the disk, so a playlist still names a file whose content is gone from
  // here.
  const write = (playlistId: string) => writeStored(playlistId, createFileLookup({ files, userMedia }));
  // Counted for each rig: the first id is `server1` on every computer, also where two share an
  // account.
  let ids = 0;

  return {
    ...rig,
    disk,
    computer,
    term,
    applyPayload,
    queued,
    issues,
    included: createIncludedDetails({ ...ground, queueing, keepPicture: async () => null }),
    cloudSync: createCloudSync({
      ...ground,
      copies,
      write,
      push: createPlaylistPush({
        ...ground,
        readPlaylist,
        copies,
        lookup: createFileLookup({ files, userMedia }),
        writeStored,
        revalidate: () => undefined,
        tellChanged: (fileId) => void computer.toldChanged.push(fileId),
        newId: () => `server${++ids}`,
        // Time stands still for a push, and the waits are noted instead of waited, so attempts
        // with pauses between them end at once.
        nowMs: () => 0,
        wait: async (ms) => void computer.waits.push(ms),
      }),
      pull: createPlaylistPull({
        ...ground,
        readPlaylist,
        copies,
        applyPayload,
        write,
        myMedia,
        queueing,
        knownLacking: (playlistId) => issues.lackingFiles(playlistId).known,
        async requeueFiles(fileIds) {
          queued.push(...fileIds);
          return { queuedFileIds: fileIds };
        },
        sweepAliases: async () => undefined,
        queuePads: async () => ({ fileIds: ['pad'] }),
        reconcileOrder: () => undefined,
        noteQueued: () => undefined,
        isPlaying: (playlistId) => playlistId === computer.playing,
      }),
    }),
    /** A picture of the operator's own on a slide; it holds its name. Answers the item's id. */
    addPicture(name: string): string {
      // The name `sun` gives `/home/sun.jpg` with the content and hash `sun` and a size of 3.
      // Content and hash must agree, since `disk.hash` answers the content.
      const localPath = `/home/${name}.jpg`;
      disk.set(localPath, name);
      const { fileId } = userMedia.add({
        filename: `${name}.jpg`,
        extension: 'jpg',
        mediaType: 'image',
        fileSize: name.length,
        localPath,
        contentHash: name,
      });
      playlists.addSlide({ playlistId: rig.playlistId, fileId });
      return fileId;
    },
    /** What the pictures of a playlist show now, each by its content; null for one that isn't here. */
    shown: (playlistId: string) =>
      playlists.getSlides(playlistId).map(({ primaryFileId }) => {
        // A row alone isn't enough: where the disk has lost the content, the picture shows as
        // null.
        const path = userMedia.getItem(primaryFileId ?? '')?.localPath;
        return disk.get(path ?? '') ?? null;
      }),
  };
}
