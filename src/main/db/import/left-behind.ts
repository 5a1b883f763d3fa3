import { isObject, parseJson } from '../../../shared/values/json';
import type { ImportedRows } from './rows/import-rows';

/** What an import couldn't carry. The previous release's file then stays for good: it may be the only one that has it. */
export interface LeftBehind {
  /** Rows that have no place here, by table. */
  readonly leftOut: ImportedRows['leftOut'];
  /** Slides whose document keeps a cell that nothing can read. */
  readonly setApart: number;
  /** Filled tables and columns that no import knows. */
  readonly unknown: readonly string[];
  /** What is wrong with the file: rows may be missing that an index still knows. */
  readonly damage: string | null;
}

/** Names it among the row counts of the import's record. */
export const LEFT_BEHIND = 'left_behind';

/** Null when everything has come along. */
export function leftBehindBy(
  { leftOut, setApart }: ImportedRows,
  { unknown, damage }: Pick<LeftBehind, 'unknown' | 'damage'>,
): LeftBehind | null {
  const isComplete = Object.keys(leftOut).length + setApart + unknown.length === 0 && damage === null;
  return isComplete ? null : { leftOut, setApart, unknown, damage };
}

/** Whether an import's record, by its row counts, says that something was left behind. */
export function hasLeftBehind(rowCounts: unknown): boolean {
  const counts = typeof rowCounts === 'string' ? parseJson(rowCounts) : null;
  return isObject(counts) && LEFT_BEHIND in counts;
}
