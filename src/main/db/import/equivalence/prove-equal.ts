import type { Database } from 'better-sqlite3';
import { ImportAbort } from '../import-abort';
import { AGGREGATES } from './aggregates';
import { fingerprintOf } from './canonical-rows';

/** What an import proved, by table. */
export interface Proof {
  readonly rowCounts: Readonly<Record<string, number>>;
  readonly checksums: Readonly<Record<string, string>>;
}

/** Fails with an `ImportAbort` at the first table whose content isn't the same in both databases. */
export function proveEqual(source: Database, target: Database): Proof {
  const rowCounts: Record<string, number> = {};
  const checksums: Record<string, string> = {};
  for (const aggregate of AGGREGATES) {
    const { name } = aggregate;
    const before = fingerprintOf(name, aggregate.before(source), aggregate);
    const after = fingerprintOf(name, aggregate.after(target), aggregate);
    // The number of rows is part of the checksum.
    if (after.checksum !== before.checksum) {
      throw new ImportAbort('equivalence check failed', name, before.checksum, after.checksum);
    }
    rowCounts[name] = before.rows;
    checksums[name] = before.checksum;
  }
  return { rowCounts, checksums };
}
