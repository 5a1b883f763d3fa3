import { isUserMedia, wireAccessType } from '../../../shared/files/access-type';
import { hasMediaTitle } from '../../../shared/files/names/media-title';
import type { IncomingReference } from '../../../shared/slides/awaited-files';
import { nonEmptyString } from '../../../shared/values/json';
import type { FileRow } from '../../db/schema';

/**
 * A file in the words of the account's playlists. One of the operator's own has another id on each of their computers,
 * so its content names it.
 */
export type WireReference =
  | {
      readonly type: 'store';
      readonly access_type: string;
      readonly product_id: string | null;
      readonly variant_id: string;
      readonly file_id: string;
    }
  | {
      readonly type: 'stock';
      readonly file_id: string;
      readonly stock_key: string | null;
      readonly title: string | null;
      readonly media_type: string | null;
      readonly extension: string | null;
    }
  | {
      readonly type: 'user_file';
      readonly hash: string | null;
      readonly filename: string | null;
      readonly media_type: string | null;
      readonly extension: string | null;
      readonly title?: string;
    };

/** What tells of a file of this computer in a reference. */
export type ReferableFile = Pick<
  FileRow,
  | 'fileId'
  | 'accessType'
  | 'lapses'
  | 'productId'
  | 'variantId'
  | 'stockKey'
  | 'contentHash'
  | 'filename'
  | 'extension'
  | 'mediaType'
  | 'customTitle'
>;

/** How a reference finds its file on this computer. */
export interface FileLookup {
  byId(fileId: string): ReferableFile | null;
  byStockKey(stockKey: string): ReferableFile | null;
  /** One of the operator's own. */
  byContentHash(hash: string): ReferableFile | null;
}

/** Null for a file that has no row here. */
export function buildFileReference(file: ReferableFile | null): WireReference | null {
  if (!file) return null;
  const { fileId, accessType, filename, mediaType, extension, customTitle } = file;
  const media = { media_type: mediaType, extension };
  if (accessType === 'stock') {
    return { type: 'stock', file_id: fileId, stock_key: file.stockKey, title: filename, ...media };
  }
  if (isUserMedia(accessType)) {
    const title = hasMediaTitle(customTitle) ? { title: customTitle } : {};
    return { type: 'user_file', hash: file.contentHash, filename, ...media, ...title };
  }
  return {
    type: 'store',
    access_type: accessType === null ? '' : wireAccessType(accessType, file.lapses === 1),
    product_id: file.productId,
    variant_id: file.variantId ?? '',
    file_id: fileId,
  };
}

/** The file here that a reference names; null when there is none. */
export function resolveFileReference(reference: IncomingReference, lookup: FileLookup): ReferableFile | null {
  const by = (find: (name: string) => ReferableFile | null, name: unknown) =>
    nonEmptyString(name) ? find(name) : null;
  switch (reference.type) {
    case 'store':
      return by(lookup.byId, reference.file_id);
    case 'stock':
      return by(lookup.byId, reference.file_id) ?? by(lookup.byStockKey, reference.stock_key);
    case 'user_file':
      return by(lookup.byContentHash, reference.hash);
    default:
      return null;
  }
}
