import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { type SongUpgradeRow, songUpgrades } from '../schema';
import type { SlideRecord } from '../slides/slide-reads';
import { assignments, insertInto, rowColumns } from '../table';

/** A look of a song on its way from video to multitrack, or upgraded and still to be undone. Times are Unix seconds. */
export interface SongUpgrade {
  readonly productId: string;
  readonly variantId: string;
  /** The downloads whose slides are moved. */
  readonly videoFileIds: readonly string[];
  readonly requestedAt: number;
  /** Null while the package downloads. */
  readonly upgradedAt: number | null;
  readonly packageFileId: string | null;
}

/** A slide as it was before the upgrade. */
export type KeptSlide = Pick<SlideRecord, 'id' | 'layers' | 'availabilityStatus'>;

export interface SongUpgradeRepository {
  get(productId: string, variantId: string): SongUpgrade | null;
  all(): SongUpgrade[];
  /** Begins anew when there is one. */
  request(productId: string, variantId: string, videoFileIds: readonly string[], atSec: number): SongUpgrade;
  complete(
    productId: string,
    variantId: string,
    packageFileId: string,
    kept: readonly KeptSlide[],
    atSec: number,
  ): void;
  keptSlides(productId: string, variantId: string): KeptSlide[];
  delete(productId: string, variantId: string): void;
  /** The seller has replaced a file: an upgrade that is undone gives slides back the one that is here then. */
  replaceFile(oldFileId: string, newFileId: string): void;
}

// The lists are JSON, in which an id stands between quotes.
const REPLACE_FILE = `
  UPDATE song_upgrades SET
    package_file_id = CASE package_file_id WHEN @oldId THEN @newId ELSE package_file_id END,
    video_file_ids = replace(video_file_ids, @oldText, @newText),
    changed_slides = replace(changed_slides, @oldText, @newText)
  WHERE package_file_id = @oldId OR instr(video_file_ids, @oldText) OR instr(changed_slides, @oldText)`;

const ONE = 'WHERE product_id = ? AND variant_id = ?';

export function createSongUpgradeRepository(deps: RepositoryDeps): SongUpgradeRepository {
  const { db } = resolveDeps(deps);
  const select = `SELECT ${rowColumns(songUpgrades)} FROM song_upgrades`;
  const rowOf = (productId: string, variantId: string) =>
    db.statement<[string, string], SongUpgradeRow>(`${select} ${ONE}`).get(productId, variantId);

  return {
    get(productId, variantId) {
      const row = rowOf(productId, variantId);
      return row && readRow(row);
    },
    all: () => db.statement<[], SongUpgradeRow>(select).all().map(readRow),
    request(productId, variantId, videoFileIds, atSec) {
      const row: SongUpgradeRow = {
        productId,
        variantId,
        videoFileIds: JSON.stringify(videoFileIds),
        requestedAt: atSec,
        upgradedAt: null,
        packageFileId: null,
        changedSlides: null,
      };
      db.statement<[SongUpgradeRow]>(
        `${insertInto(songUpgrades, row)}
          ON CONFLICT (product_id, variant_id) DO UPDATE SET ${assignments(songUpgrades, row)}`,
      ).run(row);
      return readRow(row);
    },
    complete: (productId, variantId, packageFileId, kept, atSec) =>
      void db
        .statement<[number, string, string, string, string]>(
          `UPDATE song_upgrades SET upgraded_at = ?, package_file_id = ?, changed_slides = ? ${ONE}`,
        )
        .run(atSec, packageFileId, JSON.stringify(kept), productId, variantId),
    keptSlides: (productId, variantId) => JSON.parse(rowOf(productId, variantId)?.changedSlides ?? '[]'),
    delete: (productId, variantId) =>
      void db.statement<[string, string]>(`DELETE FROM song_upgrades ${ONE}`).run(productId, variantId),
    replaceFile: (oldId, newId) =>
      void db
        .statement<[object]>(REPLACE_FILE)
        .run({ oldId, newId, oldText: JSON.stringify(oldId), newText: JSON.stringify(newId) }),
  };
}

function readRow({ changedSlides: _, videoFileIds, ...row }: SongUpgradeRow): SongUpgrade {
  return { ...row, videoFileIds: JSON.parse(videoFileIds) };
}
