/*
 * Reads the stock library's rows from the files table, by category, by musical key or as stamps of
 * their last change. The two lookups by category share one SQL text and differ in the statuses
 * they pass, and the two for pads share one condition. It writes nothing and keeps no state of its
 * own.
 */
import { IN_FLIGHT_FILE_STATUSES } from '../../../../shared/files/file-status';
import type { Db } from '../../db';
import { type FileRow, files } from '../../schema';
import { rowColumns } from '../../table';

/** The stock library's files. Their variant is the category, and a pad's `stockKey` the musical key that it sounds in. */
export interface StockReads {
  getCompletedStockByVariant(variantId: string): FileRow[];
  getActiveStockByVariant(variantId: string): FileRow[];
  getCompletedStockStamps(): Pick<FileRow, 'fileId' | 'stockUpdatedAt'>[];
  /** A pad that can be played. */
  getPadByKey(musicKey: string): FileRow | null;
  getAvailablePadKeys(): string[];
}

/**
 * The test of the path drops null as well as the empty string, since a comparison with null is
 * never true. Both pad queries use this condition, so a key that is listed as available can also
 * be found.
 */
const HELD_PADS = "variant_id = 'warm_pads' AND status = 'completed' AND local_path <> ''";

export function createStockReads(db: Db): StockReads {
  const columns = rowColumns(files);
  // The statuses are bound as one JSON list, so the number of parameters stays at two however many
  // statuses are asked for.
  const inCategory = `SELECT ${columns} FROM files WHERE variant_id = ? AND status IN (SELECT value FROM json_each(?))`;

  return {
    getCompletedStockByVariant: (variantId) =>
      db.statement<[string, string], FileRow>(inCategory).all(variantId, JSON.stringify(['completed'])),
    getActiveStockByVariant: (variantId) =>
      db.statement<[string, string], FileRow>(inCategory).all(variantId, JSON.stringify(IN_FLIGHT_FILE_STATUSES)),
    // Chosen by access type, not by category, so it covers completed stock files of every variant.
    getCompletedStockStamps: () =>
      db
        .statement<[], Pick<FileRow, 'fileId' | 'stockUpdatedAt'>>(
          `SELECT file_id AS fileId, stock_updated_at AS stockUpdatedAt FROM files
            WHERE status = 'completed' AND access_type = 'stock'`,
        )
        .all(),
    getPadByKey: (musicKey) =>
      db
        .statement<[string], FileRow>(`SELECT ${columns} FROM files WHERE ${HELD_PADS} AND stock_key = ?`)
        .get(musicKey),
    // Several pads in one key give that key once. A pad without a key is left out, which keeps
    // null out of the list of strings.
    getAvailablePadKeys: () =>
      db
        .statement<[], { musicKey: string }>(
          `SELECT DISTINCT stock_key AS musicKey FROM files WHERE ${HELD_PADS} AND stock_key IS NOT NULL`,
        )
        .all()
        .map(({ musicKey }) => musicKey),
  };
}
