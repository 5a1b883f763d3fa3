import { dirname, extname, join } from 'node:path';
import type { FileRow } from '../../db/schema';
import { type FolderItem, itemFolderSegments } from '../policy/disk-names';
import type { DownloadPorts } from '../ports';
import type { KeptCopies } from './kept-copies';

/** Where downloads are put. */
export interface Places {
  itemFolder(item: FolderItem, lapses: boolean): string;
  /** A row that is fetched by itself is put into its product's folder, whatever it was queued with. */
  folderOfRow(row: FileRow): string;
  /** The path, or one beside it while another file has it: two items may bear one name. */
  freePath(fileId: string, wanted: string): string;
}

export function createPlaces(
  { files, downloadsRoot }: Pick<DownloadPorts, 'files' | 'downloadsRoot'>,
  { kept }: { readonly kept: KeptCopies },
): Places {
  const itemFolder: Places['itemFolder'] = (item, lapses) => join(downloadsRoot, ...itemFolderSegments(item, lapses));
  const isFree = (fileId: string, path: string) =>
    !files.isPathTaken(path, fileId) && (!kept.holds(path) || kept.pathOf(fileId) === path);

  return {
    itemFolder,
    folderOfRow: ({ productId, variantId, productTitle, lapses }) =>
      itemFolder({ type: 'product', productId, variantId, title: productTitle }, lapses === 1),
    freePath(fileId, wanted) {
      let path = wanted;
      for (let number = 2; !isFree(fileId, path); number += 1) path = numbered(wanted, number);
      return path;
    },
  };
}

function numbered(path: string, number: number): string {
  const extension = extname(path);
  const stem = path.slice(dirname(path).length + 1, extension === '' ? undefined : -extension.length);
  return join(dirname(path), `${stem} (${number})${extension}`);
}
