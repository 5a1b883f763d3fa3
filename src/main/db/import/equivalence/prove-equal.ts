import type { Database } from 'better-sqlite3';
import { LEGACY_CONTENT_COLUMNS } from '../../../../shared/slides/legacy/columns';
import { projectWhole } from '../../../../shared/slides/legacy/project';
import { ImportAbort } from '../import-abort';
import { PREVIOUS, type PreviousTable } from '../rows/previous-tables';
import { readTable } from '../rows/read-table';
import { type Cells, canonicaliser, type Fingerprint, fingerprintOf } from './canonical-rows';

/** What an import proved, by table. */
export interface Proof {
  readonly rowCounts: Readonly<Record<string, number>>;
  readonly checksums: Readonly<Record<string, string>>;
}

/**
 * Compares each table with what its rows held in the previous release, as they were read from there. Fails with an
 * `ImportAbort` at the first one that doesn't hold the same.
 */
export function proveEqual(held: ReadonlyMap<string, Fingerprint>, target: Database): Proof {
  const rowCounts: Record<string, number> = {};
  const checksums: Record<string, string> = {};
  for (const table of Object.values(PREVIOUS)) {
    const { name, compared } = table;
    const now = fingerprintOf(name, Array.from(storedRows(target, table), canonicaliser(compared)));
    const before = held.get(name)?.checksum ?? 'nothing';
    // The number of rows is part of the checksum.
    if (now.checksum !== before) throw new ImportAbort('equivalence check failed', name, before, now.checksum);
    rowCounts[name] = now.rows;
    checksums[name] = now.checksum;
  }
  return { rowCounts, checksums };
}

function storedRows(target: Database, table: PreviousTable): Iterable<Cells> {
  const columns = Object.keys(table.compared);
  return table === PREVIOUS.slides ? storedSlides(target, columns) : readTable(target, table.name, columns);
}

/** A slide's document has to give back every cell that the previous release stored of it. */
function* storedSlides(target: Database, columns: readonly string[]): Generator<Cells> {
  const own = columns.slice(0, -LEGACY_CONTENT_COLUMNS.length);
  for (const [layers, ...cells] of readTable(target, PREVIOUS.slides.name, ['layers', ...own])) {
    const content = projectWhole(layers);
    for (const column of LEGACY_CONTENT_COLUMNS) cells.push(content[column]);
    yield cells;
  }
}
