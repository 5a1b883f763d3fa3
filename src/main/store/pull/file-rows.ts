import { type Log, reasonOf } from '../../../shared/log';
import { contentMetadataPatch, type ItemContent } from '../../../shared/store/item-content';
import { clipPosterOf, keptPosterUrl } from '../../../shared/store/preview-videos';
import { STOCK_TITLE, stockItemFacts } from '../../../shared/store/stock-item';
import { type JsonRecord, recordOf, textOrNull } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { ItemGrant } from '../store-item';

/** Rows for files that aren't downloaded: what names them can be shown, and they can be asked for later. */
export interface FileRows {
  /** A file of the store; one that is known stays as it is. */
  ensureStoreRow(fileId: string, item: RowItem): void;
  /** Fetches the picture that a download of the file would keep. */
  fetchPoster(fileId: string, content: ItemContent): Promise<void>;
  /** A file of the stock library. */
  ensureStockRow(fileId: string, reference: JsonRecord, listed: JsonRecord | null): Promise<void>;
}

export interface RowItem {
  readonly productId: string;
  readonly variantId: string | null;
  readonly grant: ItemGrant;
  /** Null while the service can't say what the item holds: it is called by its id until then. */
  readonly content: ItemContent | null;
}

export interface FileRowPorts {
  readonly files: Pick<FileRepository, 'add' | 'exists' | 'update'>;
  /** The picture's file on this computer; null when it can't be fetched. */
  readonly images: { ensure(url: string): Promise<string | null> };
  readonly log: Log;
}

export function createFileRows({ files, images, log }: FileRowPorts): FileRows {
  return {
    ensureStoreRow(fileId, { productId, variantId, grant, content }) {
      if (files.exists(fileId)) return;
      const listed = content?.files?.find(({ id }) => id === fileId);
      files.add({
        productTitle: productId,
        filename: fileId,
        extension: '',
        fileSize: 0,
        ...(content && contentMetadataPatch(content, fileId)),
        fileId,
        productId,
        variantId,
        localPath: '',
        previewEndpoint: textOrNull(recordOf(listed?.preview).endpoint),
        // Whatever is asked for again is fetched from here on.
        status: 'failed',
        accessType: grant.type,
        lapses: grant.lapses,
      });
    },
    async fetchPoster(fileId, content) {
      const listed = content.files?.find(({ id }) => id === fileId);
      const url = listed ? keptPosterUrl(listed, clipPosterOf(content.media)) : null;
      const previewImagePath = url && (await images.ensure(url));
      if (previewImagePath) files.update(fileId, { previewImagePath });
    },
    async ensureStockRow(fileId, reference, listed) {
      if (files.exists(fileId)) return;
      const { categoryId, title, bytes, pictureUrl, ...facts } = stockItemFacts(listed);
      const previewImagePath = pictureUrl && (await images.ensure(pictureUrl).catch(noPicture));
      if (files.exists(fileId)) return;
      const known = stockItemFacts(reference);
      const productTitle = title ?? known.title;
      files.add({
        ...facts,
        fileId,
        productId: fileId,
        variantId: categoryId,
        storeTitle: STOCK_TITLE,
        productTitle,
        filename: productTitle ?? fileId,
        extension: facts.extension ?? known.extension ?? '',
        mediaType: facts.mediaType ?? known.mediaType,
        stockKey: facts.stockKey ?? textOrNull(reference.stock_key),
        fileSize: bytes ?? 0,
        localPath: '',
        previewImagePath,
        status: 'failed',
        accessType: 'stock',
      });

      function noPicture(failure: unknown): null {
        log.warn('store.queue.stock-thumbnail-failed', { fileId, reason: reasonOf(failure) });
        return null;
      }
    },
  };
}
