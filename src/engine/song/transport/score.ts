import type { StripItem } from '../../../shared/playback/song-on-air';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { type Plan, position } from '../../../shared/songs/plan/song-plan';
import { fadesAfter, type LeadBack, leadIn, trackIntoPad } from '../pads/talk-pad-fades';
import { leadsOn } from '../schedule/lay-out';
import { SECTION_JOIN } from '../schedule/recorded-song';
import type { ScheduleOptions } from '../schedule/schedule-options';
import { type StemSchedule, stemSchedule } from '../schedule/stem-schedule';

/** An order of a song's sections over its recording. */
export interface Score {
  readonly song: SongPackage;
  readonly items: readonly StripItem[];
  readonly plan: Plan;
  readonly sampleRate: number;
  /** Of the shortest stem. */
  readonly fileLength: number;
}

/** Where a Talk pad interrupts the music, by entries of the plan. */
export interface PadPlaces {
  /** The entry that the next pad follows. */
  readonly stop: number | null;
  /** The way back from the last pad, and the entry that it followed. */
  readonly returned: { readonly after: number; readonly back: LeadBack } | null;
}

/** What the deck holds, for new sound to carry on from. */
export interface Held extends Pick<ScheduleOptions, 'continuingFrom' | 'queuedAfter' | 'queuedBefore'> {
  /** The plan second that its run began at. */
  readonly runFromSec: number;
}

/** What plays from a plan second on: afresh, or after what the deck holds. Without steps when nothing can. */
export function scheduleFrom(score: Score, fromPlanSec: number, places: PadPlaces, held?: Held): StemSchedule {
  return stemSchedule(score.song, score.plan, optionsFrom(score, fromPlanSec, places, held));
}

/** Whether anything can play from there. */
export function playsFrom(score: Score, fromPlanSec: number, places: PadPlaces, held?: Held): boolean {
  return leadsOn(score.song, score.plan, optionsFrom(score, fromPlanSec, places, held));
}

/** What of the recording plays at a plan second, which isn't the item's own on the way back from a pad. */
export function recordingSecAt({ plan }: Score, planSec: number, { returned }: PadPlaces): number {
  const next = returned && plan.entries[returned.after + 1];
  const isLedBack = next && returned.back.recordedRun && planSec < next.planStartSec;
  const sounding = position(plan, planSec);
  if (!isLedBack || sounding.itemIndex !== returned.after) return sounding.recordingSec;
  return next.recordingStartSec - (next.planStartSec - planSec);
}

function optionsFrom(
  { song, plan, sampleRate, fileLength }: Score,
  fromPlanSec: number,
  { stop, returned }: PadPlaces,
  held?: Held,
): ScheduleOptions {
  const options = { fromPlanSec, sampleRate, fileLength, join: SECTION_JOIN, stopAfter: stop };
  return {
    ...options,
    ...held,
    intoPad: stop === null ? null : trackIntoPad(fadesAfter(song, plan, stop)),
    leadIn: returned && leadInAt(plan, returned, fromPlanSec, held?.runFromSec ?? fromPlanSec),
    ledBackInto: returned && returned.after + 1,
  };
}

/** How the music rises there on its way back from a pad; null anywhere else. */
function leadInAt(
  plan: Plan,
  { after, back }: NonNullable<PadPlaces['returned']>,
  planSec: number,
  runFromSec: number,
) {
  const itemStartSec = plan.entries[after]?.planStartSec ?? Number.POSITIVE_INFINITY;
  if (planSec < itemStartSec || planSec >= back.sectionSec) return null;
  const riseFromSec = Math.max(itemStartSec, runFromSec);
  return { ...leadIn(back, riseFromSec), begunSec: planSec - riseFromSec };
}
