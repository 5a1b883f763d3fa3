import type { BarRun, SongPackage } from '../package/manifest';

/**
 * The one conversion between a song's beats and the seconds of its recording, at full precision. A position is counted
 * in grid beats from the recording's start, and a fraction lies inside a beat. A song whose signature or tempo can't
 * be read has no grid: `msPerGridBeat` answers null, and its beats take no time.
 */
export type SongTiming = Pick<
  SongPackage,
  'bpm' | 'timeSignature' | 'firstBar' | 'preRollBeats' | 'bars' | 'tempoChanges'
>;

/** Section starts are stored to the millisecond: a beat this close to an edge is on it. */
export const EDGE_TOLERANCE_SEC = 0.005;

export function parseSignature(label: string): { numerator: number; denominator: number } | null {
  const parts = /^(\d{1,2})\/(\d{1,2})$/.exec(label);
  return parts === null ? null : { numerator: Number(parts[1]), denominator: Number(parts[2]) };
}

/** The milliseconds of a grid beat at one quarter note a minute. */
export function gridNoteDivisor(label: string): number | null {
  const denominator = parseSignature(label)?.denominator ?? 0;
  return denominator > 0 ? 240_000 / denominator : null;
}

export function msPerGridBeat(bpm: number, label: string): number | null {
  const divisor = gridNoteDivisor(label);
  return divisor !== null && bpm > 0 ? divisor / bpm : null;
}

/** The number of the recording's first bar. */
export function firstBar(song: SongTiming): number {
  return song.firstBar ?? 1;
}

export function beatsInBar(song: SongTiming, bar: number): number {
  let beats = song.timeSignature.gridBeatsPerBar;
  for (const run of song.bars ?? []) {
    if (run.bar > bar) break;
    beats = run.beats;
  }
  return beats;
}

/** The grid beat of a bar's downbeat; a bar before the recording sits at its start. */
export function barGridBeat(song: SongTiming, bar: number): number {
  return downbeatWalk(song)(bar);
}

/** The recording second at which a grid beat sounds. */
export function gridBeatSec(song: SongTiming, gridBeat: number): number {
  const nominalMs = msPerGridBeat(song.bpm, song.timeSignature.label) ?? 0;
  const downbeatOf = downbeatWalk(song);
  let ms = gridBeat * nominalMs;
  for (const change of song.tempoChanges ?? []) {
    let into = gridBeat - downbeatOf(change.bar);
    if (into <= 0) break;
    for (const beatMs of change.beatMs) {
      ms += Math.min(into, 1) * (beatMs - nominalMs);
      into -= 1;
      if (into <= 0) break;
    }
  }
  return ms / 1000;
}

/** The grid beat sounding at a recording second: the inverse of `gridBeatSec`. */
export function gridBeatAtSec(song: SongTiming, sec: number): number {
  const nominalMs = msPerGridBeat(song.bpm, song.timeSignature.label) ?? 0;
  const downbeatOf = downbeatWalk(song);
  const soughtMs = sec * 1000;
  let beat = 0;
  let ms = 0;
  for (const change of song.tempoChanges ?? []) {
    const downbeat = downbeatOf(change.bar);
    const downbeatMs = ms + (downbeat - beat) * nominalMs;
    if (soughtMs <= downbeatMs) break;
    beat = downbeat;
    ms = downbeatMs;
    for (const beatMs of change.beatMs) {
      if (soughtMs < ms + beatMs) return beat + (soughtMs - ms) / beatMs;
      beat += 1;
      ms += beatMs;
    }
  }
  return beat + (soughtMs - ms) / nominalMs;
}

/** The recording second of a bar's downbeat. */
export function barSec(song: SongTiming, bar: number): number {
  return gridBeatSec(song, barGridBeat(song, bar));
}

/** The bar whose downbeat is nearest, the later one from halfway on, and whether the grid beat is that downbeat. */
export function nearestBar(song: SongTiming, gridBeat: number): { bar: number; onDownbeat: boolean } {
  // A song without a grid asks with an infinity; no recording lasts a thousand million beats.
  if (!(Math.abs(gridBeat) < 1e9)) return { bar: firstBar(song), onDownbeat: false };

  let stretch = openingStretch(song);
  for (const run of song.bars ?? []) {
    const next = stretchAfter(stretch, run);
    if (run.bar > stretch.bar && gridBeat < next.downbeat - stretch.beats / 2) break;
    stretch = next;
  }
  const barsIn = Math.max(0, Math.floor((gridBeat - stretch.downbeat) / stretch.beats - 0.5) + 1);
  const downbeat = stretch.downbeat + barsIn * stretch.beats;
  return { bar: stretch.bar + barsIn, onDownbeat: Math.abs(gridBeat - downbeat) < 0.001 };
}

/** Bars of one length: the first one's number and downbeat, and the grid beats of each. */
interface Stretch {
  bar: number;
  downbeat: number;
  beats: number;
}

function openingStretch(song: SongTiming): Stretch {
  return { bar: firstBar(song), downbeat: song.preRollBeats ?? 0, beats: song.timeSignature.gridBeatsPerBar };
}

/** The stretch a run of the bar map begins; a run from before the recording only sets the length of its first bars. */
function stretchAfter(stretch: Stretch, run: BarRun): Stretch {
  const bar = Math.max(stretch.bar, run.bar);
  return { bar, downbeat: stretch.downbeat + (bar - stretch.bar) * stretch.beats, beats: run.beats };
}

/**
 * Answers the downbeats of bars asked in rising order. It goes through the bar map once, a run at a time: a bar number
 * has no upper bound, so walking bar by bar could take for ever.
 */
function downbeatWalk(song: SongTiming): (bar: number) => number {
  const runs = song.bars ?? [];
  let passed = 0;
  let stretch = openingStretch(song);
  return (bar) => {
    for (let run = runs[passed]; run !== undefined && run.bar <= bar; run = runs[passed]) {
      stretch = stretchAfter(stretch, run);
      passed += 1;
    }
    return bar < firstBar(song) ? 0 : stretch.downbeat + (bar - stretch.bar) * stretch.beats;
  };
}
