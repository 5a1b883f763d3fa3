import { createHash } from 'node:crypto';
import { datetimeToUnixSeconds } from '../datetime';

/** What a column stores. Two cells that it stores alike count as the same, such as 12 and "12". */
export type CellKind = keyof typeof NORMALISERS;

/** The compared columns, each with what it stores. */
export type ComparedColumns = Readonly<Record<string, CellKind>>;

export type Cells = readonly unknown[];

export interface Fingerprint {
  readonly rows: number;
  readonly checksum: string;
}

type Canonical = null | number | string;

/** Makes one line of each list of cells, whose columns are those of `read`: equal for cells that are stored alike. */
export function canonicaliser(compared: ComparedColumns, read: readonly string[] = Object.keys(compared)) {
  const members = Object.entries(compared)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([column, kind], place) => ({
      start: `${place === 0 ? '{' : ','}${JSON.stringify(column)}:`,
      index: read.indexOf(column),
      normalise: NORMALISERS[kind],
    }));
  return (cells: Cells): string => {
    const line: string[] = [];
    for (const { start, index, normalise } of members) line.push(start, jsonOf(normalise(cells[index])));
    line.push('}\n');
    return line.join('');
  };
}

/** SHA-256 of the lines: equal for equal content, whatever the order in which it is read. */
export function fingerprintOf(name: string, lines: Iterable<string>): Fingerprint {
  // By code units: the same on every computer, whatever its language.
  const ordered = [...lines].sort();
  // With its name in it, no table passes for another, not even an empty one.
  const hash = createHash('sha256').update(`${name}\n${ordered.length}\n`);
  for (const line of ordered) hash.update(line);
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
    const number = normaliseNumber(cell);
    return number === null ? null : Number(Number(number) !== 0);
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
