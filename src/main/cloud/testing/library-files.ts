/*
 * Builds a `FileLookup` from plain objects, so that references can be written and resolved without
 * a database; what a test leaves out is filled from `BLANK`.
 */
import type { FileRow } from '../../db/schema';
import type { FileLookup, ReferableFile } from '../references/file-references';

const BLANK: ReferableFile = {
  fileId: '',
  accessType: 'store',
  lapses: 0,
  productId: 'product',
  variantId: '',
  stockKey: null,
  contentHash: null,
  filename: null,
  extension: null,
  mediaType: null,
  customTitle: null,
};

/** The files of a computer, by id, as far as a test says what they are. */
export function lookupOf(files: Readonly<Record<string, Partial<FileRow>>>): FileLookup {
  // The key comes last and wins over a `fileId` among the given fields.
  const rows = Object.entries(files).map(([fileId, given]): ReferableFile => ({ ...BLANK, ...given, fileId }));
  const find = (isIt: (file: ReferableFile) => boolean) => rows.find(isIt) ?? null;
  return {
    byId: (fileId) => find((file) => file.fileId === fileId),
    byStockKey: (key) => find(({ stockKey }) => stockKey === key),
    // Goes by the hash alone, whatever the access type.
    byContentHash: (hash) => find(({ contentHash }) => contentHash === hash),
  };
}
