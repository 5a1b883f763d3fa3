/*
 * Keeps one resume point for each combination of product, variant and file, and stamps it with the
 * clock at every write. Those stamps decide which points the cleanup drops. Reading, writing and
 * removing turn a null variant into the same stored text, so all three reach the same row.
 */
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { type PlaybackPositionRow, playbackPositions } from '../schema';
import { insertInto } from '../table';

export type ResumePoint = Pick<PlaybackPositionRow, 'position' | 'duration' | 'updatedAt'>;

/** Where long content resumes; times into it are seconds with their fraction. */
export interface PlaybackStateRepository {
  getPosition(productId: string, variantId: string | null, fileId: string): ResumePoint | null;
  /**
   * Replaces the point that the same three ids already have; `position` and `duration` are stored
   * as given, without a check of one against the other.
   */
  upsertPosition(productId: string, variantId: string | null, fileId: string, position: number, duration: number): void;
  removePosition(productId: string, variantId: string | null, fileId: string): void;
  /**
   * Age counts from the last write of a point, not from when it was last read.
   */
  cleanupOldPositions(maxAgeDays?: number): void;
  /** The file has taken a new id, and its points win over any that the new id has. */
  rewritePositionFileId(oldFileId: string, newFileId: string): void;
  clearPositions(): void;
}

const SECONDS_PER_DAY = 86_400;
/**
 * Binds product, variant and file in this order. In SQL `= NULL` matches no row, so callers must
 * pass a text for a missing variant.
 */
const ONE = 'WHERE product_id = ? AND variant_id = ? AND file_id = ?';

export function createPlaybackStateRepository(deps: RepositoryDeps): PlaybackStateRepository {
  const { db, clock } = resolveDeps(deps);
  return {
    getPosition: (productId, variantId, fileId) =>
      db
        .statement<[string, string, string], ResumePoint>(
          `SELECT position, duration, updated_at AS updatedAt FROM playback_positions ${ONE}`,
        )
        .get(productId, variantId ?? '', fileId),
    upsertPosition(productId, variantId, fileId, position, duration) {
      const row: PlaybackPositionRow = {
        productId,
        variantId: variantId ?? '',
        fileId,
        position,
        duration,
        updatedAt: clock(),
      };
      // On a conflict `excluded` is the row that was to be inserted, so its three values overwrite
      // the stored ones and the key stays.
      db.statement<[PlaybackPositionRow]>(
        `${insertInto(playbackPositions, row)} ON CONFLICT (product_id, variant_id, file_id) DO UPDATE SET
          position = excluded.position, duration = excluded.duration, updated_at = excluded.updated_at`,
      ).run(row);
    },
    removePosition: (productId, variantId, fileId) =>
      void db
        .statement<[string, string, string]>(`DELETE FROM playback_positions ${ONE}`)
        .run(productId, variantId ?? '', fileId),
    // By default the limit lies 90 × 86,400 = 7,776,000 seconds back. A point exactly that old is
    // kept, as the comparison is strict.
    cleanupOldPositions: (maxAgeDays = 90) =>
      void db
        .statement<[number]>('DELETE FROM playback_positions WHERE updated_at < ?')
        .run(clock() - maxAgeDays * SECONDS_PER_DAY),
    // The new id is bound first, since SET comes before WHERE. Where a product and variant have a
    // point under both ids, OR REPLACE deletes the one under the new id; a plain UPDATE would fail
    // on the unique key. Points of other products under the new id stay.
    rewritePositionFileId: (oldFileId, newFileId) =>
      void db
        .statement<[string, string]>('UPDATE OR REPLACE playback_positions SET file_id = ? WHERE file_id = ?')
        .run(newFileId, oldFileId),
    clearPositions: () => void db.statement<[]>('DELETE FROM playback_positions').run(),
  };
}
