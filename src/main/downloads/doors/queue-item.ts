/*
 * Brings the files of store items into the queue: a whole item, or the extra file of a song. Each
 * door works out a Target, which says where files go and whether one that is here is fetched
 * again, and hands it to queueItemFiles. That checks the room for the whole list, then registers
 * the item and adds or requeues its files in one transaction. Previews and the queue pass follow
 * only after that, and only when something was queued. Lack of room or of files comes back as an
 * answer, before the item is registered.
 */
import { DOWNLOAD_QUEUE_COPY, NO_ROOM_COPY } from '../../../shared/customer-copy/files';
import { accessTypeOf } from '../../../shared/files/access-type';
import { songPackMediaType } from '../../../shared/files/song-packs';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { type ItemFileFacts, itemFileFacts } from '../../../shared/store/item-file';
import type { Result } from '../../../shared/values/result';
import type { FileRow } from '../../db/schema';
import type { Places } from '../held/places';
import type { KindOf, NamedRowFile } from '../held/row-kind';
import { isRequeueableByQueue } from '../policy/row-rules';
import type { AccessInfo, DownloadPorts, QueueItem } from '../ports';
import type { PreviewCache } from '../previews/preview-cache';
import type { QueuePass } from '../queue/queue-pass';
import type { SongPacks } from '../song-packs/song-packs';
import type { QueueAgain } from './queue-again';

/** With the system's word for a refusal, where it has one. */
export type QueueAnswer = Result & { readonly addedCount?: number; readonly code?: string };

/** The doors through which the items of the store come into the queue. */
export interface ItemDoors {
  /** What is in the queue or here already isn't fetched again, and doesn't count. */
  queueDownload(
    item: QueueItem,
    files: readonly StoreFile[],
    priority?: number,
    accessInfo?: AccessInfo | null,
  ): Promise<QueueAnswer>;
  /** A song's Full mix, once the song itself is here; also when it was fetched before. */
  queueSongExtras(item: QueueItem, extras: StoreFile, accessInfo?: AccessInfo | null): Promise<QueueAnswer>;
}

export interface ItemDoorParts {
  readonly places: Places;
  readonly kindOf: KindOf;
  readonly songPacks: SongPacks;
  readonly previews: PreviewCache;
  readonly queueAgain: QueueAgain;
  readonly pass: QueuePass;
}

/** Where the files of one request go. */
interface Target {
  /** Null keeps the count that is stored of the item. */
  readonly totalFiles: number | null;
  /**
   * The path that is wanted, not yet the final one: freePath settles that, for new rows in
   * queueFile and for known ones in queueAgain.
   */
  pathOf(file: NamedRowFile): string;
  /** Whether a file is fetched again though it is here. */
  refetch(row: FileRow): boolean;
}

interface Access {
  readonly accessType: 'store' | 'stock';
  readonly lapses: boolean;
}

/** Room for the database and the log: they fail first on a disk that is filled to its last byte. */
const DISK_SPACE_MARGIN_BYTES = 256 * 1024 * 1024;
/**
 * The code is the one the file system itself gives for a full disk, so callers can treat both
 * alike.
 */
const DISK_FULL = { success: false, error: NO_ROOM_COPY.files, code: 'ENOSPC' } as const;
const NO_FILES = { success: false, error: DOWNLOAD_QUEUE_COPY.noFiles } as const;

export function createItemDoors(
  ports: Pick<DownloadPorts, 'files' | 'library' | 'transact' | 'freeSpaceBytes' | 'downloadsRoot' | 'log'>,
  { places, kindOf, songPacks, previews, queueAgain, pass }: ItemDoorParts,
): ItemDoors {
  const { files, library, transact, log } = ports;

  // Looks at the request as a whole, so that it is refused at once and not halfway through. When
  // the free space can't be told (null), the request goes on.
  function isDiskFull(listed: readonly ItemFileFacts[]): boolean {
    const free = ports.freeSpaceBytes(ports.downloadsRoot);
    const needed = listed.map((file) => kindOf(file).bytesNeeded(file.bytes ?? 0));
    // The sum starts at the margin: files that need 100 MiB and 50 MiB require 406 MiB. Exactly
    // that much free is enough.
    const required = needed.reduce((sum, bytes) => sum + bytes, DISK_SPACE_MARGIN_BYTES);
    if (free === null || required <= free) return false;
    log.warn('downloads.queue.disk-full', { required, free, fileCount: listed.length });
    return true;
  }

  // Runs also when none of the files ends up queued, so the titles are handed on with each request
  // that passes the room check.
  function register(item: QueueItem, lapses: boolean, totalFiles: number | null): void {
    const { productId, variantId, storeId, storeTitle, variantTitle } = item;
    const titles = { storeId, storeTitle, productTitle: item.title, variantTitle, thumbnailUrl: item.thumbnail };
    library.registerItem({ productId, variantId, lapses, totalFiles, ...titles });
    if (item.detail) library.cacheItemDetail(productId, variantId, item.detail);
  }

  /** Answers whether the file was queued now. */
  function queueFile(item: QueueItem, file: ItemFileFacts, access: Access, priority: number, target: Target): boolean {
    // What is left in facts goes into the row unchanged. Size and media type are taken out because
    // the row holds them in another form.
    const { id, mayDownload, bytes, mediaType, ...facts } = file;
    // Rows are found by file id, so a file without one can't be queued. It is logged and left out,
    // and the others go on.
    if (id === null) {
      const { filename, extension } = file;
      log.warn('downloads.queue.file-missing-id', { filename, extension, hasAccess: mayDownload });
      return false;
    }
    const known = files.getById(id);
    // refetch is asked only about a known row that the queue wouldn't take by its status. Without
    // the right to download, neither status nor refetch helps.
    if (!mayDownload || (known && !isRequeueableByQueue(known.status) && !target.refetch(known))) return false;
    const localPath = target.pathOf({ ...facts, id });
    // A known row keeps its stored titles, access, size and priority; the values of this request
    // go into new rows only.
    if (known) queueAgain(known, { localPath });
    else {
      // The spreads come first, so the named fields win over them. A media type recognised from a
      // song pack's filename goes before the one the store gives, and an unknown size is stored as
      // 0.
      files.add({
        ...facts,
        ...access,
        fileId: id,
        productId: item.productId,
        variantId: item.variantId,
        storeTitle: item.storeTitle,
        productTitle: item.title,
        variantTitle: item.variantTitle,
        mediaType: songPackMediaType(file.filename) ?? mediaType,
        fileSize: bytes ?? 0,
        localPath: places.freePath(id, localPath),
        priority,
      });
    }
    return true;
  }

  function queueItemFiles(
    item: QueueItem,
    listed: readonly StoreFile[],
    priority: number,
    access: Access,
    target: Target,
  ): QueueAnswer {
    const facts = listed.map(itemFileFacts);
    if (isDiskFull(facts)) return DISK_FULL;
    const queued = transact(() => {
      register(item, access.lapses, target.totalFiles);
      // The filter does the queuing and keeps the files that were taken: three files of which one
      // is here already give an addedCount of 2. An addedCount of 0 is still a success.
      return facts.filter((file) => queueFile(item, file, access, priority, target));
    });
    // Outside the transaction, so the pass starts when the rows are in place. The previews get the
    // whole list, not just the files queued now.
    if (queued.length > 0) {
      const { productId, variantId, thumbnail } = item;
      void previews.cachePreviewAssets({ productId, variantId, thumbnail, clipPoster: null }, listed);
      pass.takeQueued();
    }
    return { success: true, addedCount: queued.length };
  }

  return {
    async queueDownload(item, listed, priority = 0, accessInfo = null) {
      const wanted = songPacks.filesToQueue(item, listed);
      if (wanted.length === 0) return NO_FILES;
      const access = accessOf(accessInfo);
      // Whether access lapses has a part in choosing the folder, so access is worked out first.
      // All files of the request then share this one folder.
      const folder = places.itemFolder(item, access.lapses);
      return queueItemFiles(item, wanted, priority, access, {
        totalFiles: wanted.length,
        // The kind of each file decides its path within the shared folder, so files of one item
        // can be laid out differently.
        pathOf: (file) => kindOf(file).pathIn(folder, file),
        refetch: () => false,
      });
    },
    async queueSongExtras(item, extras, accessInfo = null) {
      // The song pack decides both the path and whether a fetched file is taken again; no target
      // means that there is nothing to queue.
      const target = songPacks.extrasTarget(item, extras);
      if (!target) return NO_FILES;
      const { localPath, refetch } = target;
      return queueItemFiles(item, [extras], 0, accessOf(accessInfo), {
        totalFiles: null,
        // The file can be ignored because the list holds only the extras.
        pathOf: () => localPath,
        refetch,
      });
    },
  };
}

/**
 * Whatever isn't stock counts as store, also when there is no info. Only store access can lapse:
 * lapses is false for stock even if the info says true.
 */
function accessOf(info: AccessInfo | null): Access {
  const accessType = accessTypeOf(info?.type) === 'stock' ? 'stock' : 'store';
  return { accessType, lapses: accessType === 'store' && info?.lapses === true };
}
