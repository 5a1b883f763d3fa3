import {
  barSec,
  beatsInBar,
  firstBar,
  gridBeatAtSec,
  msPerGridBeat,
  nearestBar,
} from '../../../shared/songs/beats/beat-grid';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { Plan } from '../../../shared/songs/plan/song-plan';
import type { LeadIn } from '../schedule/passages/passage';
import type { PadEnvelope } from './envelope';

/**
 * How the band and a Talk pad give way to each other around a bar line, timed by the song's own two bars before it. The
 * bars are recording seconds, which plan seconds go along with; what a function answers for the pad's voice is real time.
 */
export interface TalkPadFades {
  readonly lastBarSec: number;
  readonly barBeforeSec: number;
}

/** How the music comes back from a released pad, in plan seconds. */
export interface LeadBack {
  readonly fromSec: number;
  /** Where the next item begins. */
  readonly sectionSec: number;
  readonly fades: TalkPadFades;
  /** What plays is the recording's own way into the next item, not the end of the held one. */
  readonly recordedRun: boolean;
}

const FALL_DB = -19;
const FALL_BARS = 0.75;
const DECLICK_SEC = 0.015;
const RISE_DB = -9;
const OPEN_SEC = 0.005;
const SWELL_LEAD_SEC = 3;
/** For a song without a tempo. */
const BAR_SEC = 2;
/** Far less than a frame: as much as sums of seconds are off. */
const FIT_SLACK_SEC = 1e-6;

/** The bars before a second of the recording. */
export function fadesBefore(song: SongPackage, barLineSec: number): TalkPadFades {
  const first = firstBar(song);
  const gridMs = msPerGridBeat(song.bpm, song.timeSignature.label) ?? 0;
  const usualSec = lengthOr(BAR_SEC, (beatsInBar(song, first) * gridMs) / 1000);
  const { bar } = nearestBar(song, gridBeatAtSec(song, barLineSec));
  const startOf = (wanted: number, endSec: number) => (wanted < first ? endSec - usualSec : barSec(song, wanted));
  const lastBarStart = startOf(bar - 1, barLineSec);
  return {
    lastBarSec: lengthOr(usualSec, barLineSec - lastBarStart),
    barBeforeSec: lengthOr(usualSec, lastBarStart - startOf(bar - 2, lastBarStart)),
  };
}

/** The bars before the bar line that closes an entry of the plan. */
export function fadesAfter(song: SongPackage, plan: Plan, entryIndex: number): TalkPadFades {
  const entry = plan.entries[entryIndex];
  return fadesBefore(song, entry ? entry.recordingStartSec + entry.durationSec : 0);
}

/** The way from a pad after an entry of the plan into the next one; null after the last. */
export function leadBack(song: SongPackage, plan: Plan, entryIndex: number): LeadBack | null {
  const held = plan.entries[entryIndex];
  const next = plan.entries[entryIndex + 1];
  if (!held || !next) return null;
  const sectionSec = next.planStartSec;
  const startUnder = (fades: TalkPadFades) => leadBackStartSec(fades, held.planStartSec, sectionSec);
  const isRecorded = (fromSec: number) => next.recordingStartSec + FIT_SLACK_SEC >= sectionSec - fromSec;

  const into = fadesBefore(song, next.recordingStartSec);
  const fromSec = startUnder(into);
  if (isRecorded(fromSec)) return { fromSec, sectionSec, fades: into, recordedRun: true };
  const outOf = fadesAfter(song, plan, entryIndex);
  const heldFromSec = startUnder(outOf);
  const recordedRun = isRecorded(heldFromSec);
  return { fromSec: heldFromSec, sectionSec, fades: recordedRun ? into : outOf, recordedRun };
}

/** Two bars before the section, and never before the item that the pad followed. */
function leadBackStartSec(fades: TalkPadFades, itemStartSec: number, sectionSec: number): number {
  return Math.max(itemStartSec, sectionSec - fades.lastBarSec - fades.barBeforeSec);
}

/** How the band plays from a plan second of a lead back on, when nothing of it sounds yet. */
export function leadIn({ fades, sectionSec, recordedRun }: LeadBack, fromSec: number): LeadIn {
  return { rise: trackOutOfPad(fades, fromSec, sectionSec), begunSec: 0, recordedRun };
}

/** The band on its way into the pad, silent at the bar line. */
export function trackIntoPad({ lastBarSec }: TalkPadFades): PadEnvelope {
  return { kind: 'down', sec: FALL_BARS * lastBarSec, db: FALL_DB, closeSec: DECLICK_SEC };
}

/** The band on its way out of the pad, full for the last bar before the section. */
function trackOutOfPad({ lastBarSec }: TalkPadFades, startSec: number, sectionSec: number): PadEnvelope {
  return { kind: 'up', sec: Math.max(0, sectionSec - lastBarSec - startSec), db: RISE_DB, openSec: OPEN_SEC };
}

/** How long the pad still has to rise: it is full for the last bar. Null before its time. */
export function padRiseSec(
  { lastBarSec, barBeforeSec }: TalkPadFades,
  heardSec: number,
  barLineSec: number,
  tempoRate: number,
): number | null {
  const fullAtSec = barLineSec - lastBarSec;
  return heardSec < fullAtSec - barBeforeSec ? null : Math.max(0, (fullAtSec - heardSec) / tempoRate);
}

/** How long until the swell into a bar line is due, below 0 once it should sound; null until `aheadSec` before it. */
export function swellStartsInSec(
  heardSec: number,
  barLineSec: number,
  tempoRate: number,
  aheadSec: number,
): number | null {
  const inSec = (barLineSec - heardSec) / tempoRate - SWELL_LEAD_SEC;
  return heardSec < barLineSec && inSec <= aheadSec ? inSec : null;
}

/** How long the pad still has to fade before the section that the music leads back into. Null before its last bar. */
export function padFadeSec(
  { lastBarSec }: TalkPadFades,
  heardSec: number,
  sectionSec: number,
  tempoRate: number,
): number | null {
  return heardSec < sectionSec - lastBarSec ? null : Math.max(0, (sectionSec - heardSec) / tempoRate);
}

function lengthOr(otherwise: number, sec: number): number {
  return Number.isFinite(sec) && sec > 0 ? sec : otherwise;
}
