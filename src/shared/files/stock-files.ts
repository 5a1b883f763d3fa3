/** A stock item's download is kept in the `files` row named after the item. */
export const FILE_ID_PREFIX = 'stock_';

export function fileIdFor(itemId: string): string {
  return FILE_ID_PREFIX + itemId;
}

/** The stock item behind a `files` row; null for any other row. */
export function itemIdFor(fileId: unknown): string | null {
  return typeof fileId === 'string' && fileId.startsWith(FILE_ID_PREFIX) ? fileId.slice(FILE_ID_PREFIX.length) : null;
}

/** Whether the file is a track of the music before and after a service. */
export const isServiceMusicFile = (fileId: string): boolean => fileId.startsWith(`${FILE_ID_PREFIX}service_`);
