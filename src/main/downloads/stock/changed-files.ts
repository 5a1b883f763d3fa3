import { fileIdFor } from '../../../shared/files/stock-files';
import { type StockItemFacts, stockItemFacts } from '../../../shared/store/stock-item';
import type { FileRow } from '../../db/schema';

/** A stock file that the catalogue has in a newer version. */
export interface ChangedFile {
  readonly fileId: string;
  readonly stamp: number;
  readonly serveEndpoint: string;
  readonly item: StockItemFacts;
}

/** In the catalogue's order; what isn't here is fetched only when it is asked for. */
export function changedFiles(
  catalogue: ReadonlyMap<string, unknown>,
  held: readonly Pick<FileRow, 'fileId' | 'stockUpdatedAt'>[],
): readonly ChangedFile[] {
  const stamps = new Map(held.map(({ fileId, stockUpdatedAt }) => [fileId, stockUpdatedAt ?? 0]));
  return [...catalogue].flatMap(([itemId, listed]) => {
    const fileId = fileIdFor(itemId);
    const item = stockItemFacts(listed);
    const { stockUpdatedAt: stamp, serveEndpoint } = item;
    const heldStamp = stamps.get(fileId);
    if (heldStamp === undefined || stamp === null || serveEndpoint === null || stamp <= heldStamp) return [];
    return { fileId, stamp, serveEndpoint, item };
  });
}
