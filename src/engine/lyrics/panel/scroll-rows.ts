import { sectionOf } from '../../../shared/songs/lyrics/pages/placed-page';
import type { SongPackage, SungLine } from '../../../shared/songs/package/manifest';
import type { Plan } from '../../../shared/songs/plan/song-plan';

/** A row of the panel's moving column. */
export type ScrollRow =
  | { readonly kind: 'heading'; readonly label: string }
  | { readonly kind: 'line'; readonly line: SungLine; readonly planSec: number };

/** Where the music is among the rows: on its way from one line, from its first moment on, to the next. */
export interface ScrollPoint {
  readonly current: number | null;
  readonly next: number | null;
  /** How much of the way to the next line is behind, from 0 to 1. */
  readonly progress: number;
}

const LINES_MAX = 28;

/** The lines of the item playing, of the one before it and of the three after it. */
export function scrollRows(song: SongPackage, { entries }: Plan, itemIndex: number): ScrollRow[] {
  const rows: ScrollRow[] = [];
  let lines = 0;
  for (const { sectionId, planStartSec, recordingStartSec } of entries.slice(
    Math.max(0, itemIndex - 1),
    itemIndex + 4,
  )) {
    const section = sectionOf(song, sectionId);
    const fitting = section?.lines.slice(0, LINES_MAX - lines) ?? [];
    if (!section || fitting.length === 0) continue;
    lines += fitting.length;
    rows.push({ kind: 'heading', label: section.label });
    for (const line of fitting) {
      rows.push({ kind: 'line', line, planSec: planStartSec + (line.tSec - recordingStartSec) });
    }
  }
  return rows;
}

export function scrollPoint(rows: readonly ScrollRow[], planSec: number): ScrollPoint {
  const startSec = (index: number) => {
    const row = rows[index];
    return row?.kind === 'line' ? row.planSec : null;
  };
  const sung = (index: number) => (startSec(index) ?? Number.POSITIVE_INFINITY) <= planSec;
  const current = rows.findLastIndex((_, index) => sung(index));
  const next = rows.findIndex(({ kind }, index) => index > current && kind === 'line');
  const fromSec = startSec(current);
  const toSec = startSec(next);
  const isOnTheWay = fromSec !== null && toSec !== null && toSec > fromSec;
  return {
    current: current === -1 ? null : current,
    next: next === -1 ? null : next,
    progress: isOnTheWay ? Math.min(1, (planSec - fromSec) / (toSec - fromSec)) : 0,
  };
}
