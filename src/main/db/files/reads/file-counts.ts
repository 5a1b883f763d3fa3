/*
 * Counts rows of the files table by SQL aggregates and answers plain totals: for the whole table,
 * for each product of a list, for one item, and for disk use. The column built by withStatus is
 * shared by three of the queries, so a status is counted the same way in each. Nothing is cached:
 * each call reads the table as it stands.
 */
import { SONG_STEMS_MEDIA_TYPE } from '../../../../shared/files/song-packs';
import type { FileStats } from '../../../../shared/ipc/downloads';
import type { Db } from '../../db';
import { ITEM_MATCH, type ItemKey, itemKey } from '../../item-match';
import type { FileRow } from '../../schema';

export interface FileCounts {
  getStats(): FileStats;
  /** The products among these that have files here. The stems of a song aren't counted: its package stands for it. */
  getStatusByProductIds(productIds: readonly string[]): ProductFiles[];
  getCountsForVariant(
    productId: string,
    variantId: string | null,
  ): { readonly total: number; readonly completed: number };
  /** What the files that are here take of the disk, by how the customer came to have them. */
  getCompletedBytes(): CompletedBytes[];
}

export interface CompletedBytes extends Pick<FileRow, 'accessType' | 'lapses'> {
  readonly bytes: number;
}

/**
 * A product without a counted row is missing from the answer, not present with zeros.
 */
export interface ProductFiles {
  readonly productId: string;
  readonly totalFiles: number;
  readonly completed: number;
  /**
   * The greatest value in text order when the files differ: 'stock' and 'store' together give
   * 'store'.
   */
  readonly accessType: FileRow['accessType'];
  /** 1 when a subscription holds any of them. */
  readonly lapses: 0 | 1;
}

/**
 * The status goes into the SQL both as a literal and as the column's name, so it has to be a plain
 * word from the code: 'failed' gives a column named failed.
 */
const withStatus = (status: string) => `count(*) FILTER (WHERE status = '${status}') AS ${status}`;

/**
 * A status beyond these four counts in the total alone: one completed and one paused file give
 * total 2, completed 1 and 0 for the rest. A sum over no rows is null in SQL, hence the ifnull.
 */
const STATS = `SELECT count(*) AS total, ${['completed', 'downloading', 'pending', 'failed'].map(withStatus).join(', ')},
    ifnull(sum(file_size) FILTER (WHERE status = 'completed'), 0) AS totalSize
  FROM files`;

const NO_FILES: FileStats = { total: 0, completed: 0, downloading: 0, pending: 0, failed: 0, totalSize: 0 };

export function createFileCounts(db: Db): FileCounts {
  return {
    getStats: () => db.statement<[], FileStats>(STATS).get() ?? NO_FILES,
    // IS NOT keeps the rows whose media type is null; with <> the comparison would be null and
    // they would drop out of the count.
    getStatusByProductIds: (productIds) =>
      productIds.length === 0
        ? []
        : db
            .statement<[string], ProductFiles>(
              `SELECT product_id AS productId, count(*) AS totalFiles, ${withStatus('completed')},
                  max(access_type) AS accessType, ifnull(max(lapses), 0) AS lapses
                FROM files
                WHERE product_id IN (SELECT value FROM json_each(?)) AND media_type IS NOT '${SONG_STEMS_MEDIA_TYPE}'
                GROUP BY product_id`,
            )
            .all(JSON.stringify(productIds)),
    getCountsForVariant: (productId, variantId) =>
      db
        .statement<ItemKey, { total: number; completed: number }>(
          `SELECT count(*) AS total, ${withStatus('completed')} FROM files WHERE ${ITEM_MATCH}`,
        )
        .get(...itemKey(productId, variantId)) ?? { total: 0, completed: 0 },
    // A file of unknown size adds 0 bytes. A pairing of access type and lapses that no completed
    // file has gets no row.
    getCompletedBytes: () =>
      db
        .statement<[], CompletedBytes>(
          `SELECT access_type AS accessType, lapses, ifnull(sum(file_size), 0) AS bytes
            FROM files WHERE status = 'completed' GROUP BY access_type, lapses`,
        )
        .all(),
  };
}
