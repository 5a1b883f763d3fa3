import type { Database } from 'better-sqlite3';
import { codeOf } from '../../../../shared/log';
import { datetimeToUnixSeconds } from '../datetime';
import {
  type CellKind,
  type Cells,
  canonicaliser,
  type Fingerprint,
  fingerprintOf,
} from '../equivalence/canonical-rows';
import type { PreviousTable } from './previous-tables';
import { countRows } from './read-table';

/** Stores the rows of one table, and keeps what they held before, by which the import is proved. */
export interface TableWriter {
  /**
   * `before` are the cells as they were read, where these aren't those that are stored. Answers false for a row that the
   * table refuses, such as a slide whose playlist is gone. Of two rows under one key, the later one stays.
   */
  store(cells: Cells, before?: Cells): boolean;
  /** What the stored rows held before, and how many others there were. */
  finish(): { readonly stored: Fingerprint; readonly refused: number };
}

/** `stored` names the columns of the stored cells, `read` those of the cells as they were read. */
export function createTableWriter(
  target: Database,
  { name, columns, kinds, required, compared }: PreviousTable,
  { stored = columns, read = stored }: { readonly stored?: readonly string[]; readonly read?: readonly string[] } = {},
): TableWriter {
  const into = `INTO ${name} (${stored.join(', ')}) VALUES (${stored.map(() => '?').join(', ')})`;
  const insert = target.prepare(`INSERT ${into}`);
  // Slower, since it may have more than one row to undo.
  const replace = target.prepare(`INSERT OR REPLACE ${into}`);
  const conversions = stored.map((column) => CONVERSIONS[kinds[column] ?? 'text']);
  const canonical = canonicaliser(compared, read);
  const rows = new Map<number | bigint, string>();
  const requiredAt = stored.flatMap((column, index) => (required.includes(column) ? [index] : []));
  let seen = 0;

  return {
    store(cells, before = cells) {
      seen += 1;
      // Null is bound too: a column that the previous release lacked is null, also where new rows get a default.
      const bound = cells.map((cell, index) => (cell === null ? null : conversions[index]?.(cell)));
      if (requiredAt.some((index) => bound[index] === null)) return false;
      const rowid = rowidOf(() => insert.run(bound)) ?? rowidOf(() => replace.run(bound));
      if (rowid !== null) rows.set(rowid, canonical(before));
      return rowid !== null;
    },
    finish() {
      if (countRows(target, name) !== rows.size) {
        const kept = new Set(target.prepare<[], number>(`SELECT rowid FROM ${name}`).pluck().all());
        for (const rowid of [...rows.keys()]) if (!kept.has(Number(rowid))) rows.delete(rowid);
      }
      const fingerprint = fingerprintOf(name, rows.values());
      rows.clear();
      return { stored: fingerprint, refused: seen - fingerprint.rows };
    },
  };
}

/** No column holds a number beyond all bounds, nor a text that would become one, such as "1e400". */
const bounded = (cell: unknown) =>
  (typeof cell === 'number' || typeof cell === 'string') && Math.abs(Number(cell)) === Number.POSITIVE_INFINITY
    ? null
    : cell;

/** As a column for texts holds it: the driver would write 12 as "12.0". */
export function asText(cell: unknown): unknown {
  if (typeof cell !== 'number') return cell;
  return Number.isFinite(cell) ? String(cell) : null;
}

/** What is stored for a cell. */
const CONVERSIONS: Readonly<Record<CellKind, (cell: unknown) => unknown>> = {
  text: asText,
  integer: bounded,
  real: bounded,
  flag: bounded,
  datetime: (cell) => (typeof cell === 'string' ? datetimeToUnixSeconds(cell) : null) ?? bounded(cell),
};

/** Null when a rule of the table refuses the row; whatever else goes wrong says nothing of it. */
function rowidOf(run: () => { readonly lastInsertRowid: number | bigint }): number | bigint | null {
  try {
    return run().lastInsertRowid;
  } catch (failure) {
    if (/^SQLITE_(CONSTRAINT|MISMATCH)/.test(codeOf(failure))) return null;
    throw failure;
  }
}
