import { type Plan, position } from '../../../shared/songs/plan/song-plan';
import { EDGE_FRAMES } from '../pieces/stem-piece';
import type { Tail } from '../pieces/vocal-edits';
import { tailsCarriedOn } from './carry-on';
import type { Item, Passage } from './passages/passage';
import type { RecordedSong } from './recorded-song';
import type { ScheduleOptions } from './schedule-options';

/** Where a schedule begins. */
export interface Beginning {
  /** The plan's entry. */
  readonly index: number;
  readonly passage: Passage;
  /** What the deck holds ends within the item. */
  readonly carriesOn: boolean;
  /** Notes that still sound from the item before. */
  readonly tails: readonly Tail[];
}

/** Null when nothing is left to play from there, or when what the deck holds no longer leads there. */
export function beginning(
  song: RecordedSong,
  plan: Plan,
  items: readonly Item[],
  options: ScheduleOptions,
): Beginning | null {
  const { fromPlanSec, leadIn = null, continuingFrom = null, stopAfter = null } = options;
  const index = position(plan, fromPlanSec).itemIndex;
  const entry = plan.entries[index];
  const item = items[index];
  if (!entry || !item || fromPlanSec >= plan.durationSec) return null;

  const planned = song.frameOf(entry.recordingStartSec + Math.max(0, fromPlanSec) - entry.planStartSec);
  const next = index === stopAfter ? null : (items[index + 1] ?? null);
  const afresh: Passage = { item, cursor: planned, at: 0, fadeIn: true };
  const ledBack = leadIn?.recordedRun && next ? recordedRunInto(song, afresh, next) : afresh;
  if (continuingFrom === null) return { index, passage: ledBack, carriesOn: false, tails: [] };

  const isNear = Math.abs(continuingFrom - ledBack.cursor) < EDGE_FRAMES;
  if (ledBack !== afresh) {
    // The deck may hold the way into another section.
    if (!isNear) return null;
    return { index, passage: { ...ledBack, cursor: continuingFrom, fadeIn: false }, carriesOn: true, tails: [] };
  }

  // What the deck holds may end with the item before, at a frame that this one has too: the same section played again.
  const carriesOn = isNear && continuingFrom >= item.start && continuingFrom <= item.end;
  // Anywhere else, the deck holds another part of the song.
  if (!carriesOn && planned > item.start + EDGE_FRAMES) return null;
  const cursor = carriesOn ? continuingFrom : planned;
  const { queuedAfter = null, queuedBefore = null } = options;
  const sungBefore =
    index === options.ledBackInto
      ? { previous: null, queuedAfter: null }
      : { previous: items[index - 1] ?? null, queuedAfter };
  const neighbours = { ...sungBefore, next, queuedBefore };
  const tails = tailsCarriedOn(song, item, cursor, neighbours);
  return tails && { index, passage: { item, cursor, at: 0, fadeIn: false }, carriesOn, tails: leadIn ? [] : tails };
}

/** The recording's own way into the next item, as long as the end of the held one would have been. */
function recordedRunInto(song: RecordedSong, { item, cursor, ...passage }: Passage, next: Item): Passage {
  const start = Math.max(0, next.start - (item.end - cursor));
  const section = song.section(next.section)?.before ?? item.section;
  return { ...passage, cursor: start, item: { section, start, end: next.start } };
}
