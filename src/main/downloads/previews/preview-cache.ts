/*
 * Fetches the pictures and short clips that show an item before its files are here, and stores
 * their paths in the file rows. An item's pictures come first, then its clips one after another,
 * then one event that tells the windows. Caching again takes the same path, with the item rebuilt
 * from the library's stored detail. A clip is skipped only while its row and the disk agree, so
 * clearing a row's path is enough to have it fetched anew.
 */
import { join } from 'node:path';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { reasonOf } from '../../../shared/log';
import { itemFileFacts } from '../../../shared/store/item-file';
import { clipPosterOf, keptPosterUrl } from '../../../shared/store/preview-videos';
import { isObject, recordOf, textOrNull } from '../../../shared/values/json';
import type { Emit } from '../events';
import type { HeldDisk } from '../held/held-disk';
import { previewsFolderIn, sanitiseFilename } from '../policy/disk-names';
import type { DownloadPorts } from '../ports';
import { createPreviewSweep, type PreviewSweep } from './sweep-previews';

/** Pictures and clips by which items are shown before their files are here. */
export interface PreviewCache {
  /** Never fails. */
  cachePreviewAssets(item: PreviewItem, files: readonly StoreFile[]): Promise<void>;
  /** By item id. */
  recachePreviewAssets(byItem: ReadonlyMap<string, RecachedItem>): Promise<void>;
  /**
   * Success is false only for an empty id. A clip that couldn't be removed still answers success,
   * with deleted false.
   */
  deleteCorruptPreview(fileId: string): { success: boolean; deleted: boolean };
  readonly cleanupOrphanedPreviews: PreviewSweep;
}

export interface PreviewItem {
  readonly productId: string;
  readonly variantId: string | null;
  readonly thumbnail: string | null;
  /** The picture of its first clip. */
  readonly clipPoster: string | null;
}

/**
 * The file ids choose which files of the item's stored detail are cached again.
 */
export interface RecachedItem {
  readonly productId: string;
  readonly variantId: string | null;
  readonly fileIds: readonly string[];
}

/** The clips lie in a folder an item, each named after its file. */
export function createPreviewCache(
  ports: Pick<
    DownloadPorts,
    'files' | 'library' | 'images' | 'transact' | 'http' | 'disk' | 'downloadsRoot' | 'nowMs' | 'log'
  >,
  { emit, held }: { readonly emit: Emit; readonly held: HeldDisk },
): PreviewCache {
  const { files, library, images, transact, http, disk, log } = ports;
  // The sweep gets this same folder, so it looks where the clips are written.
  const previewsRoot = previewsFolderIn(ports.downloadsRoot);
  /** An item is described anew as each of its files is fetched, and its clips are large. */
  const underWay = new Set<string>();

  // Refreshes the pictures, then stores only the paths that differ from those in the rows.
  async function fetchPictures({ thumbnail, clipPoster }: PreviewItem, listed: readonly StoreFile[]): Promise<void> {
    const posters = listed.flatMap((file) => {
      const [fileId, url] = [textOrNull(file.id), keptPosterUrl(file, clipPoster)];
      return fileId !== null && url !== null ? [{ fileId, url }] : [];
    });
    // This has to finish first, because resolve below doesn't ask the network and finds only what
    // is already here.
    await images.refreshMany([thumbnail ?? '', ...posters.map(({ url }) => url)]);
    const shown = new Map(
      files.getByIds(posters.map(({ fileId }) => fileId)).map((file) => [file.fileId, file.previewImagePath]),
    );
    // Each write of its own would hold up the whole process until the disk has taken it.
    transact(() => {
      for (const { fileId, url } of posters) {
        const previewImagePath = images.resolve(url);
        // A picture that can't be had resolves to null and leaves the row's earlier path alone.
        if (previewImagePath && previewImagePath !== shown.get(fileId)) files.update(fileId, { previewImagePath });
      }
    });
  }

  // Handles its own failures, so one broken clip doesn't keep the next from being fetched.
  async function fetchClip(itemId: string, file: StoreFile): Promise<void> {
    const { id, mediaType } = itemFileFacts(file);
    const endpoint = textOrNull(recordOf(file.preview).endpoint);
    // No await lies between this check and the add below, so two overlapping calls can't both
    // start the same clip.
    if (id === null || endpoint === null || !['video', 'audio'].includes(mediaType ?? '') || underWay.has(id)) return;
    // File 'a' of item 'var' lands in var/a_preview.mp4, and audio gets the same ending. The sweep
    // reads the file id back out of this name, so the two must change together.
    const path = join(previewsRoot, sanitiseFilename(itemId), sanitiseFilename(`${id}_preview.mp4`));
    // Both are needed: a path without its clip, or a clip that the row doesn't know, is fetched
    // again.
    if (files.getById(id)?.previewLocalPath === path && disk.exists(path)) return;
    underWay.add(id);
    try {
      const url = await http.fetchPreviewUrl(endpoint);
      if (url === null) return;
      await http.downloadFile(url, path);
      // Its file may have gone meanwhile, with all downloads.
      if (files.updatePreviewPath(id, path) === 0) held.removePath(path);
    } catch (failure) {
      log.warn('downloads.preview.cache-failed', { fileId: id, reason: reasonOf(failure) });
    } finally {
      // Runs after a missing address or a failure too; otherwise the file could not be tried again
      // while this cache lives.
      underWay.delete(id);
    }
  }

  async function cachePreviewAssets(item: PreviewItem, listed: readonly StoreFile[]): Promise<void> {
    const itemId = item.variantId || item.productId;
    try {
      await fetchPictures(item, listed);
      for (const file of listed) await fetchClip(itemId, file);
      const fileIds = listed.flatMap(({ id }) => textOrNull(id) ?? []);
      // Sent even when single clips failed, and it names all listed files that have an id, not
      // just those that changed.
      emit('download-manager:preview-assets-cached', { itemId, fileIds });
    } catch (failure) {
      log.warn('downloads.preview.cache-failed', { reason: reasonOf(failure) });
    }
  }

  return {
    cachePreviewAssets,
    async recachePreviewAssets(byItem) {
      for (const { productId, variantId, fileIds } of byItem.values()) {
        const { files: listed, thumbnail, media } = recordOf(library.getCachedDetail(productId, variantId));
        // The detail is of unknown shape, so anything but an array counts as no files. Ids are
        // compared as text, and a size that the file brings along replaces the null.
        const own = (Array.isArray(listed) ? listed.filter(isObject) : [])
          .filter(({ id }) => fileIds.includes(String(id)))
          .map((file) => ({ size: null, ...file }));
        const item = { productId, variantId, thumbnail: textOrNull(thumbnail), clipPoster: clipPosterOf(media) };
        // With neither a file nor a thumbnail there is nothing to fetch, and no event is sent.
        if (own.length > 0 || item.thumbnail !== null) await cachePreviewAssets(item, own);
      }
    },
    deleteCorruptPreview(fileId) {
      if (fileId === '') return { success: false, deleted: false };
      const path = files.getById(fileId)?.previewLocalPath;
      let deleted = false;
      try {
        if (path && disk.exists(path)) {
          held.removePath(path);
          deleted = true;
        }
      } catch (failure) {
        log.warn('downloads.preview.delete-failed', { fileId, reason: reasonOf(failure) });
      }
      // Cleared even when the removal failed, since a path left here could make fetchClip take the
      // corrupt clip for a good one.
      files.updatePreviewPath(fileId, null);
      return { success: true, deleted };
    },
    cleanupOrphanedPreviews: createPreviewSweep(ports, { previewsRoot, held }),
  };
}
