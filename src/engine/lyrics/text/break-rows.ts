import type { Column, WordRow } from './columns';

/** The room for a page's words, in stage heights. */
export interface Room {
  readonly width: number;
  readonly height: number;
  /** The size that words never exceed. */
  readonly size: number;
  /** In words' sizes. */
  readonly rowHeight: number;
}

/** How much larger all words have to become for each line that is broken: a line is easiest read whole. */
const GAIN_A_BREAK = 1.18;

/**
 * The page with its longest lines in two rows each, where that makes its words clearly larger. `widths` are those of the
 * rows, in sizes.
 */
export function breakRows(rows: readonly WordRow[], widths: readonly number[], room: Room): readonly WordRow[] {
  const longestFirst = [...widths.keys()].sort((a, b) => (widths[b] ?? 0) - (widths[a] ?? 0));
  let best = { rows, worth: sizeIn(room, widths) };
  for (let broken = 1; broken <= rows.length; broken += 1) {
    const parts = rows.map((row, index) => {
      const width = widths[index] ?? 0;
      if (longestFirst.indexOf(index) >= broken) return [{ row, width }];
      return inTwo(row).map((part) => ({ row: part, width: width * (lengthOf(part.columns) / lengthOf(row.columns)) }));
    });
    const size = sizeIn(
      room,
      parts.flat().map(({ width }) => width),
    );
    const worth = size / GAIN_A_BREAK ** broken;
    if (worth > best.worth) best = { rows: parts.flat().map(({ row }) => row), worth };
  }
  return best.rows;
}

/** The size at which rows of these widths fill their room. */
export function sizeIn({ width, height, size, rowHeight }: Room, widths: readonly number[]): number {
  return Math.min(size, width / Math.max(1, ...widths), height / (rowHeight * widths.length));
}

/** The first half of a row, which is enough to know it by. */
export function openingOf(row: WordRow): WordRow {
  const [{ columns, isResponse } = row] = inTwo(row);
  const last = columns.length - 1;
  return {
    columns: columns.map((column, at) => (at === last ? { ...column, word: `${column.word}…` } : column)),
    isResponse,
  };
}

/** A row in two of much the same length, broken where a singer would breathe. */
function inTwo(row: WordRow): WordRow[] {
  const { columns, isResponse } = row;
  const whole = lengthOf(columns);
  const costAt = (at: number) => {
    const first = lengthOf(columns.slice(0, at)) / whole;
    return Math.max(first, 1 - first) + breathCost(columns[at - 1]?.word ?? '', columns[at]?.word ?? '');
  };
  const places = columns.flatMap(({ word }, at) => (at > 0 && word !== '' ? [at] : []));
  const [best] = places.sort((a, b) => costAt(a) - costAt(b));
  if (best === undefined) return [row];
  return [columns.slice(0, best), columns.slice(best)].map((part) => ({ columns: part, isResponse }));
}

const PAUSE = /[,;:.!?–—-]["'”’)]?$/;
const LEANS_ON_THE_NEXT =
  /^(a|an|and|as|at|but|by|for|from|her|his|in|is|its|my|no|of|on|or|our|so|the|their|thy|to|with|your)$/i;
const BEGINS_A_PHRASE = /^(and|as|but|for|from|in|like|or|that|till|to|until|when|where|while|who|with)$/i;

/** What it costs to part two words, in shares of the row's length. */
function breathCost(before: string, after: string): number {
  if (PAUSE.test(before)) return 0;
  if (LEANS_ON_THE_NEXT.test(before)) return 0.25;
  return BEGINS_A_PHRASE.test(after) ? 0.06 : 0.12;
}

function lengthOf(columns: readonly Column[]): number {
  return columns.reduce((length, { word }) => length + word.length + 1, 0);
}
