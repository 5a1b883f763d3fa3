import { createHash } from 'node:crypto';
import { datetimeToUnixSeconds } from '../datetime';

/** Which columns are compared, and those in which different cells count as the same. */
export interface ComparedColumns {
  readonly columns: readonly string[];
  /** What orders the rows. */
  readonly key: readonly string[];
  /** Times, as numbers or as text. */
  readonly datetimes?: readonly string[];
  /** Numbers that may be text too, compared to six decimal places. */
  readonly reals?: readonly string[];
  readonly flags?: readonly string[];
}

/** A row, in the order of the compared columns. */
export type Cells = readonly unknown[];

export interface Fingerprint {
  readonly rows: number;
  readonly checksum: string;
}

type Canonical = null | number | string;

/** SHA-256 of the rows in canonical form: equal for equal content, whatever the order in which it is read. */
export function fingerprintOf(
  name: string,
  rows: Iterable<Cells>,
  { columns, key, ...kinds }: ComparedColumns,
): Fingerprint {
  const members = columns.toSorted(byCodeUnit).map((column, place) => ({
    start: `${place === 0 ? '{' : ','}${JSON.stringify(column)}:`,
    index: columns.indexOf(column),
    normalise: normaliserOf(column, kinds),
  }));
  const keyCells = key.map((column) => ({ index: columns.indexOf(column), normalise: normaliserOf(column, kinds) }));
  const canonical: { readonly key: readonly Canonical[]; readonly json: string }[] = [];
  for (const cells of rows) {
    const json: string[] = [];
    for (const { start, index, normalise } of members) json.push(start, jsonOf(normalise(cells[index])));
    canonical.push({ key: keyCells.map(({ index, normalise }) => normalise(cells[index])), json: json.join('') });
  }
  canonical.sort((a, b) => compareKeys(a.key, b.key));

  // With its name in it, no table passes for another, not even an empty one.
  const hash = createHash('sha256').update(`${name}\n${canonical.length}\n`);
  for (const { json } of canonical) hash.update(`${json}}\n`);
  return { rows: canonical.length, checksum: hash.digest('hex') };
}

/** Most texts need no escapes, and these millions of cells are what an import takes longest over. */
function jsonOf(cell: Canonical): string {
  if (typeof cell !== 'string') return `${cell}`;
  return /^[ !#-[\]-~]*$/.test(cell) ? `"${cell}"` : JSON.stringify(cell);
}

function normaliserOf(column: string, { datetimes, reals, flags }: Omit<ComparedColumns, 'columns' | 'key'>) {
  if (flags?.includes(column)) return normaliseFlag;
  if (datetimes?.includes(column)) return normaliseDatetime;
  return reals?.includes(column) ? normaliseReal : normalisePlain;
}

function normalisePlain(cell: unknown): Canonical {
  if (typeof cell === 'string') return cell;
  // An import stores a number that isn't finite as null. Adding zero turns a negative zero into the plain one.
  if (typeof cell === 'number') return Number.isFinite(cell) ? cell + 0 : null;
  return Buffer.isBuffer(cell) ? cell.toString('hex') : null;
}

function normaliseFlag(cell: unknown): Canonical {
  const plain = normalisePlain(cell);
  return plain === null ? null : Number(Number(plain) !== 0);
}

function normaliseDatetime(cell: unknown): Canonical {
  const plain = normalisePlain(cell);
  return typeof plain === 'string' ? (datetimeToUnixSeconds(plain) ?? plain) : plain;
}

function normaliseReal(cell: unknown): Canonical {
  const plain = normalisePlain(cell);
  const number = typeof plain === 'string' && plain.trim() !== '' ? Number(plain) : plain;
  if (typeof number !== 'number' || !Number.isFinite(number)) return plain;
  return Number.isInteger(number) ? number + 0 : Number(number.toFixed(6)) + 0;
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
