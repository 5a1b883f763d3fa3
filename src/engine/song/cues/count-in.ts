import { msPerGridBeat } from '../../../shared/songs/beats/beat-grid';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { countInSpan } from '../../../shared/songs/plan/count-in-span';
import { carry } from '../../../shared/songs/plan/order-change';
import { playStartPlanSec } from '../../../shared/songs/plan/pickups';
import type { Plan } from '../../../shared/songs/plan/song-plan';
import type { CountInBeat } from '../song-controls';
import type { CueEvent } from './cue-event';
import { countWord } from './cue-words';

/** The count that brings the band in. */
export interface CountIn {
  /** In time order, all before the downbeat. */
  readonly events: readonly CueEvent[];
  readonly startPlanSec: number;
  /** Where the band comes in. */
  readonly downbeatPlanSec: number;
  readonly beatsPerBar: number;
}

/** Null when there is nothing to count, or nothing to count by. */
export function countInPlan(song: SongPackage, plan: Plan, bars: number): CountIn | null {
  const span = countInSpan(song, plan, bars);
  if (!span) return null;
  const { startPlanSec, downbeatPlanSec, beatsPerBar, gridSec } = span;
  const beats = bars * beatsPerBar;
  const events: CueEvent[] = [];
  for (let left = beats; left > 0; left -= 1) {
    const number = countInCue(left, beatsPerBar);
    if (number === null) continue;
    const planSec = downbeatPlanSec - left * gridSec;
    const onDownbeat = (beats - left) % beatsPerBar === 0;
    events.push({ planSec, sound: { click: onDownbeat ? 'high' : 'low' } });
    events.push({ planSec, sound: { word: countWord(number, song.timeSignature.gridBeatsPerBar) } });
  }
  return { events, startPlanSec, downbeatPlanSec, beatsPerBar };
}

/** The number said so many grid beats before the band: every beat of the last bar, only the pulses of those before it. */
function countInCue(beatsLeft: number, perBar: number): number | null {
  if (beatsLeft <= perBar) return perBar - beatsLeft + 1;
  const pulse = perBar % 2 === 0 ? perBar / 2 : 1;
  const beat = (perBar - (beatsLeft % perBar)) % perBar;
  return beat % pulse === 0 ? beat / pulse + 1 : null;
}

/** Where a play from `anchorPlanSec` starts, and the count it has; `current` is that of the play that was paused. */
export function countInPlay(
  anchorPlanSec: number,
  song: SongPackage,
  plan: Plan,
  bars: number,
  current: CountIn | null,
): { anchorPlanSec: number; count: CountIn | null } {
  const fromTop = anchorPlanSec === 0 || anchorPlanSec >= plan.durationSec;
  if (!fromTop) return { anchorPlanSec, count: anchorPlanSec < 0 ? current : null };
  const count = countInPlan(song, plan, bars);
  return { anchorPlanSec: playStartPlanSec(song, plan, count?.startPlanSec ?? null), count };
}

/** Where a play that began with the count stands in it. */
export function countInBeat(count: CountIn | null, song: SongPackage, heardPlanSec: number): CountInBeat {
  const gridMs = msPerGridBeat(song.bpm, song.timeSignature.label);
  if (!count || !gridMs || heardPlanSec >= count.downbeatPlanSec) return { beatsLeft: 0, cue: null };
  const { startPlanSec, downbeatPlanSec, beatsPerBar } = count;
  const beatsFrom = (planSec: number) => ((downbeatPlanSec - planSec) * 1000) / gridMs;
  const beatsLeft = Math.min(Math.round(beatsFrom(startPlanSec)), Math.ceil(beatsFrom(heardPlanSec)));
  return { beatsLeft, cue: heardPlanSec < startPlanSec ? null : countInCue(beatsLeft, beatsPerBar) };
}

/** Where a song that rests at `anchorPlanSec` stands once its order has changed. */
export function restingPoint(anchorPlanSec: number, from: Plan, to: Plan): number {
  // Paused in its count, it plays the new order from the top.
  if (anchorPlanSec < 0) return anchorPlanSec;
  return Math.min(to.durationSec, carry(from, anchorPlanSec, to)?.planSec ?? to.durationSec);
}
