/*
 * Connects the channels of the windows to the download manager, the song lists, the pictures and
 * the service music. Arguments arrive unchecked, so ids and requests are read first and unusable
 * ones get a plain refusal, null or an error. Deleting an item and queueing a download share one
 * chain of promises, which keeps a new download from overlapping deletions asked for before it.
 * The check of opened items is made here and handed back, so that the caller can empty it.
 */
import { DOWNLOAD_QUEUE_COPY, NEEDED_ON_AIR } from '../../../shared/customer-copy/files';
import { contract } from '../../../shared/ipc';
import { VARIANT_ID as SERVICE_MUSIC, type ServiceMusicFeedItem } from '../../../shared/service-music/package-tracks';
import { numberOrNull, textOrNull } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import { idOf, readId, readIds } from '../../utils/read-id';
import { type ChannelRegistry, register, rowsExcept } from '../../utils/register';
import type { DownloadManager } from '../manager';
import { createSongListSaver, type SongListPorts } from '../song-list/save-song-list';
import { deleteDownloadFile, deleteDownloadItem, type ItemSongs } from './delete-item';
import { createPanelCheck, type PanelCheck } from './panel-check';
import { readQueueRequest } from './queue-request';

export interface DownloadChannelPorts extends SongListPorts {
  readonly ipc: ChannelRegistry;
  readonly manager: DownloadManager;
  readonly files: FileRepository;
  readonly songs: ItemSongs;
  /** Reads an item anew, and takes over what the service says of it. */
  checkItem(itemId: string): Promise<unknown>;
  /** By address, the files of the pictures that are here. */
  resolveImages(urls: readonly string[]): Readonly<Record<string, string>>;
  readonly serviceMusicFeed: { load(): Promise<unknown>; getItems(): readonly ServiceMusicFeedItem[]; clear(): void };
  /** Whether the running service still plays the file. */
  isNeededOnAir(fileId: string): boolean;
}

/** The windows' way to the downloads. Answers the check of opened items, which a sign-out empties. */
export function registerDownloadNamespaces(ports: DownloadChannelPorts): PanelCheck {
  const { ipc, manager, files, serviceMusicFeed } = ports;
  const panelCheck = createPanelCheck({ check: ports.checkItem, nowMs: ports.nowMs });
  const songList = createSongListSaver(ports);
  // The manager's methods are handed over detached from it, here and in the tables below, so they
  // must work without `this`.
  const deleting = { ...ports, deleteDownload: manager.deleteDownload };
  /** Ends with the items that are being deleted: a download asked for before would miss the files whose turn is to come. */
  let deletions: Promise<unknown> = Promise.resolve();
  const byId = (rows: readonly { readonly fileId: string }[]) => rows.map(({ fileId }) => fileId);

  // The row left out gets no handler here.
  register(ipc, rowsExcept(contract.downloadManager, 'getDownloadedMediaItems'), {
    async queueDownload(request) {
      const asked = readQueueRequest(request);
      if (!asked) return { success: false, error: DOWNLOAD_QUEUE_COPY.noFiles };
      // Waits for the deletions known at this moment; the chain swallows their failures, so a
      // failed deletion can't refuse a download.
      await deletions;
      const answer = await manager.queueDownload(asked.item, asked.files, asked.priority, asked.accessInfo);
      // Logged only once the queue has answered, so a request that rejects leaves no such entry.
      manager.logQueueRequest('store-item', readIds(asked.files.map(({ id }) => id)));
      return answer;
    },
    queueStockDownload: manager.queueStockDownload,
    async waitForDownload(fileId, timeoutMs) {
      const id = readId(fileId);
      // Rejects, where the other channels answer an unusable id with a refusal or null.
      if (id === null) throw new Error('No file to wait for');
      const withinMs = numberOrNull(timeoutMs);
      // Only a positive number limits the wait: 1500 is passed on, while 0, -5 and 'soon' all
      // become undefined.
      return manager.waitForDownload(id, withinMs !== null && withinMs > 0 ? withinMs : undefined);
    },
    getStatus: manager.getStatus,
    getAllDownloads: manager.getAllDownloads,
    refreshDownload(fileId, filename) {
      // An unusable id is not caught here; the manager answers it with 'File not found'.
      const answer = manager.refreshDownload(idOf(fileId), { filename: textOrNull(filename) });
      manager.logQueueRequest('re-download', [idOf(fileId)]);
      return answer;
    },
    checkFilesStatus: (fileIds) => manager.checkFilesDownloadStatus(readIds(fileIds)),
    getDecorations: (fileIds) => manager.getDecorations(readIds(fileIds)),
    getProductsStatus: (productIds) => manager.getProductsDownloadStatus(readIds(productIds)),
    cancelDownload: (fileId) => (readId(fileId) === null ? { success: false } : manager.cancelDownload(idOf(fileId))),
    pause: manager.pause,
    resume: manager.resume,
    resumeDownload: (fileId) => manager.resumeDownload(idOf(fileId)),
    deleteDownload(fileId) {
      // Asked before anything is touched, so a refused file keeps both its row and its content.
      if (ports.isNeededOnAir(idOf(fileId))) return { success: false, error: NEEDED_ON_AIR };
      return { success: readId(fileId) !== null && deleteDownloadFile(idOf(fileId), deleting) };
    },
    async deleteItem(fileIds) {
      const ids = readIds(fileIds);
      if (ids.length === 0) return { success: false };
      // One needed file refuses the whole item, so an item is never half deleted for this reason.
      if (ids.some(ports.isNeededOnAir)) return { success: false, error: NEEDED_ON_AIR };
      // Starts only when the deletions before it have ended, so two items are never deleted at the
      // same time.
      const deleted = deletions.then(() => deleteDownloadItem(ids, deleting));
      // Replaces the chain before anything is awaited, so a download asked for right after this
      // call already waits for it. The catch keeps one failure from blocking what comes later; the
      // caller still sees it, through `deleted` below.
      deletions = deleted.catch(() => undefined);
      return { success: await deleted };
    },
  });
  register(ipc, contract.download, {
    saveSongListCsv: songList.saveStoreList,
    saveDownloadedSongListCsv: songList.saveDownloadedList,
  });
  register(ipc, contract.imageCache, { resolveMany: (urls) => ports.resolveImages(readIds(urls)) });
  register(ipc, contract.content, {
    // An unusable id answers null without asking the service. A failed check rejects through to
    // the window.
    fetch: async (itemId) => (readId(itemId) === null ? null : panelCheck.read(idOf(itemId))),
  });
  register(ipc, contract.serviceMusic, {
    async getTracks() {
      // The items are read synchronously, so loading has to finish first.
      await serviceMusicFeed.load();
      return serviceMusicFeed.getItems();
    },
    getDownloadedFileIds: () => byId(files.getCompletedStockByVariant(SERVICE_MUSIC)),
    getActiveFileIds: () => byId(files.getActiveStockByVariant(SERVICE_MUSIC)),
    clearCache() {
      serviceMusicFeed.clear();
      return { success: true };
    },
  });
  register(ipc, contract.preview, {
    deleteCorrupt: (fileId) =>
      readId(fileId) === null ? { success: false, deleted: false } : manager.deleteCorruptPreview(idOf(fileId)),
  });
  // An id that can't be read goes to the manager like an unknown one, and the window gets null.
  register(ipc, contract.files, { getById: (fileId) => manager.getFile(idOf(fileId)) });
  return panelCheck;
}
