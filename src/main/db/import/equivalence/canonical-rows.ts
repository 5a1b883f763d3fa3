import { createHash } from 'node:crypto';
import { datetimeToUnixSeconds } from '../datetime';

/** What a column stores. Two cells that it stores alike count as the same, such as 12 and "12". */
export type CellKind = keyof typeof NORMALISERS;

/** Which columns are compared. */
export interface ComparedColumns {
  readonly columns: Readonly<Record<string, CellKind>>;
  /** What orders the rows. */
  readonly key: readonly string[];
}

export type Cells = readonly unknown[];

/** A row of which only the content counts, neither its spelling nor its place. */
export interface CanonicalRow {
  readonly key: readonly Canonical[];
  readonly json: string;
}

export interface Fingerprint {
  readonly rows: number;
  readonly checksum: string;
}

type Canonical = null | number | string;

/** Makes canonical rows of lists of cells, whose columns are those of `read`. */
export function canonicaliser({ columns, key }: ComparedColumns, read: readonly string[] = Object.keys(columns)) {
  const cellOf = (column: string) => ({
    index: read.indexOf(column),
    normalise: NORMALISERS[columns[column] ?? 'text'],
  });
  const members = Object.keys(columns)
    .sort(byCodeUnit)
    .map((column, place) => ({ start: `${place === 0 ? '{' : ','}${JSON.stringify(column)}:`, ...cellOf(column) }));
  const keyCells = key.map(cellOf);
  return (cells: Cells): CanonicalRow => {
    const json: string[] = [];
    for (const { start, index, normalise } of members) json.push(start, jsonOf(normalise(cells[index])));
    return { key: keyCells.map(({ index, normalise }) => normalise(cells[index])), json: json.join('') };
  };
}

/** SHA-256 of the rows: equal for equal content, whatever the order in which it is read. */
export function fingerprintOf(name: string, rows: Iterable<CanonicalRow>): Fingerprint {
  const ordered = [...rows].sort((a, b) => compareKeys(a.key, b.key));
  // With its name in it, no table passes for another, not even an empty one.
  const hash = createHash('sha256').update(`${name}\n${ordered.length}\n`);
  for (const { json } of ordered) hash.update(`${json}}\n`);
  return { rows: ordered.length, checksum: hash.digest('hex') };
}

/** Most texts need no escapes, and these millions of cells are what an import takes longest over. */
function jsonOf(cell: Canonical): string {
  if (typeof cell !== 'string') return `${cell}`;
  return /^[ !#-[\]-~]*$/.test(cell) ? `"${cell}"` : JSON.stringify(cell);
}

const NORMALISERS = {
  text: (cell: unknown) => {
    const plain = normalisePlain(cell);
    return typeof plain === 'number' ? String(plain) : plain;
  },
  integer: normaliseNumber,
  /** Compared to six decimal places. */
  real: (cell: unknown) => {
    const number = normaliseNumber(cell);
    return typeof number !== 'number' || Number.isInteger(number) ? number : Number(number.toFixed(6)) + 0;
  },
  flag: (cell: unknown) => {
    const plain = normalisePlain(cell);
    return plain === null ? null : Number(Number(plain) !== 0);
  },
  /** A number, or the text that some versions wrote. */
  datetime: (cell: unknown) =>
    typeof cell === 'string' ? (datetimeToUnixSeconds(cell) ?? normaliseNumber(cell)) : normaliseNumber(cell),
};

function normalisePlain(cell: unknown): Canonical {
  if (typeof cell === 'string') return cell;
  // An import stores a number that isn't finite as null. Adding zero turns a negative zero into the plain one.
  if (typeof cell === 'number') return Number.isFinite(cell) ? cell + 0 : null;
  return Buffer.isBuffer(cell) ? cell.toString('hex') : null;
}

/** A column for numbers turns a text that spells one into it. */
function normaliseNumber(cell: unknown): Canonical {
  const plain = normalisePlain(cell);
  if (typeof plain !== 'string' || plain.trim() === '') return plain;
  const number = Number(plain);
  return Number.isNaN(number) ? plain : normalisePlain(number);
}

function compareKeys(a: readonly Canonical[], b: readonly Canonical[]): number {
  for (const [index, cell] of a.entries()) {
    const order = compare(cell, b[index] ?? null);
    if (order !== 0) return order;
  }
  return 0;
}

/** Null first, then numbers, then texts. */
function compare(a: Canonical, b: Canonical): number {
  if (a === b) return 0;
  if (a === null || b === null) return a === null ? -1 : 1;
  if (typeof a === 'number' && typeof b === 'number') return a - b;
  if (typeof a === 'string' && typeof b === 'string') return byCodeUnit(a, b);
  return typeof a === 'number' ? -1 : 1;
}

/** The same on every computer, whatever its language. */
const byCodeUnit = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);
