import { rememberLast } from '../../values/remember-last';
import { barSec, gridBeatAtSec, nearestBar } from '../beats/beat-grid';
import { sectionTimes } from '../beats/section-times';
import type { SongPackage } from '../package/manifest';

/**
 * An arrangement laid end to end on one time line. Plan seconds count from the start of its first item, recording
 * seconds from the start of the recording.
 */
export interface Plan {
  /** An item of a section that the song lacks has no entry, so an entry's index may be lower than its item's. */
  readonly entries: readonly Entry[];
  /** The run-out included. */
  readonly durationSec: number;
  /** How long the last item plays on past its bar line while the song fades; an End section rings out by itself. */
  readonly runOutSec: number;
}

export interface Entry {
  readonly itemId: string;
  readonly sectionId: string;
  readonly recordingStartSec: number;
  readonly planStartSec: number;
  readonly durationSec: number;
}

/** A moment of a plan, held inside it. */
export interface Position {
  readonly planSec: number;
  readonly planDurationSec: number;
  /** The item sounding, as an index into the plan's entries. */
  readonly itemIndex: number;
  readonly sectionId: string;
  readonly recordingSec: number;
}

export interface PlannedItem {
  readonly id: string;
  readonly sectionId: string;
}

const RUN_OUT_BARS = 2;

/** The recording's length is null while it is unknown. */
export const plan = rememberLast(planOf);

function planOf(song: SongPackage, items: readonly PlannedItem[], recordingEndSec: number | null): Plan {
  const times = sectionTimes(song, recordingEndSec);
  const entries: Entry[] = [];
  let planSec = 0;
  for (const { id, sectionId } of items) {
    const time = times.get(sectionId);
    if (!time) continue;
    const { startSec, durationSec } = time;
    entries.push({ itemId: id, sectionId, recordingStartSec: startSec, planStartSec: planSec, durationSec });
    planSec += durationSec;
  }

  const last = entries.at(-1);
  const recordedEndSec = Math.max(0, ...[...times.values()].map(({ startSec, durationSec }) => startSec + durationSec));
  const runOutSec = last && !isEnd(song, last) ? runOutAfter(song, last, recordedEndSec) : 0;
  return { entries, durationSec: planSec + runOutSec, runOutSec };
}

/** Where the last item reaches its bar line. */
export function barLineSec({ durationSec, runOutSec }: Plan): number {
  return durationSec - runOutSec;
}

/** How long the plan sounds past its last downbeat: End's ring, or the run-out. */
export function endingSec(song: SongPackage, { entries, runOutSec }: Plan): number {
  const last = entries.at(-1);
  return last && isEnd(song, last) ? last.durationSec : runOutSec;
}

/** What sounds at a plan second. On the border of two items it is the later one; in the run-out, the last. */
export function position(plan: Plan, planSec: number): Position {
  const heldSec = Math.min(plan.durationSec, Math.max(0, planSec));
  const itemIndex = plan.entries.findLastIndex(({ planStartSec }) => planStartSec <= heldSec);
  const entry = plan.entries[itemIndex];
  if (!entry) return { planSec: 0, planDurationSec: 0, itemIndex: 0, sectionId: '', recordingSec: 0 };
  return {
    planSec: heldSec,
    planDurationSec: plan.durationSec,
    itemIndex,
    sectionId: entry.sectionId,
    recordingSec: entry.recordingStartSec + (heldSec - entry.planStartSec),
  };
}

/** The plan second that lies so far into an entry of the plan, held inside it; the last one reaches into the run-out. */
export function pointInItem({ entries, runOutSec }: Plan, entryIndex: number, offsetSec: number): number {
  const entry = entries[entryIndex];
  if (!entry) throw new RangeError(`The plan has no entry ${entryIndex}.`);
  const reachSec = entry.durationSec + (entryIndex === entries.length - 1 ? runOutSec : 0);
  return entry.planStartSec + Math.min(reachSec, Math.max(0, offsetSec));
}

function isEnd(song: SongPackage, { sectionId }: Entry): boolean {
  return song.sections.find(({ id }) => id === sectionId)?.type === 'end';
}

/** It ends on a downbeat, or with the recording. */
function runOutAfter(song: SongPackage, last: Entry, recordedEndSec: number): number {
  const barLine = last.recordingStartSec + last.durationSec;
  const { bar } = nearestBar(song, gridBeatAtSec(song, barLine));
  return Math.max(0, Math.min(barSec(song, bar + RUN_OUT_BARS), recordedEndSec) - barLine);
}
