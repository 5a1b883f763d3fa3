import { barSec, beatsInBar, EDGE_TOLERANCE_SEC, gridBeatAtSec, msPerGridBeat, nearestBar } from '../beats/beat-grid';
import type { SongPackage } from '../package/manifest';
import type { Plan } from './song-plan';

/** Where a count before a song falls, at the song's nominal tempo. */
export interface CountInSpan {
  readonly startPlanSec: number;
  /** The downbeat that the band comes in on; after plan second 0 when the first item starts inside a bar. */
  readonly downbeatPlanSec: number;
  /** Of the bar that the song enters on; every counted bar has as many. */
  readonly beatsPerBar: number;
  readonly gridSec: number;
}

/** Null when there is nothing to count, or nothing to count by. */
export function countInSpan(song: SongPackage, { entries: [first] }: Plan, bars: number): CountInSpan | null {
  const gridMs = msPerGridBeat(song.bpm, song.timeSignature.label);
  if (!(bars > 0) || !gridMs || !first) return null;

  const entersAtSec = first.recordingStartSec;
  const nearest = nearestBar(song, gridBeatAtSec(song, entersAtSec)).bar;
  const bar = barSec(song, nearest) < entersAtSec - EDGE_TOLERANCE_SEC ? nearest + 1 : nearest;

  const downbeatPlanSec = first.planStartSec + barSec(song, bar) - entersAtSec;
  const beatsPerBar = beatsInBar(song, bar);
  const gridSec = gridMs / 1000;
  return { startPlanSec: downbeatPlanSec - bars * beatsPerBar * gridSec, downbeatPlanSec, beatsPerBar, gridSec };
}
