import { round } from '../../values/rounding';
import type { SongPackage } from '../package/manifest';
import { barGridBeat, gridBeatSec, gridNoteDivisor, msPerGridBeat } from './beat-grid';

/** Every derived figure of a song, out of its authored ones alone; each is rounded once, from its own exact value. */
export interface Derivation {
  /** Null, as are the two lengths, when the signature or the tempo can't be read. */
  gridNoteDivisor: number | null;
  msPerGridBeatExact: number | null;
  /** To 7 places. */
  msPerGridBeat: number | null;
  /** In manifest order. */
  sections: DerivedSection[];
}

/** A section's place in the recording; the last section, a mere marker, has no length and no end. */
export interface DerivedSection {
  id: string;
  startBar: number;
  bars: number | null;
  /** Grid beats up to the next section's downbeat. */
  beats: number | null;
  startSecExact: number;
  /** To the millisecond. */
  startSec: number;
  /** When the singing starts, to the millisecond. */
  pickupSec: number;
  endSecExact: number | null;
}

export function derive(song: SongPackage): Derivation {
  const { bpm, timeSignature } = song;
  const msPerGridBeatExact = msPerGridBeat(bpm, timeSignature.label);
  const starts = song.sections.map((section) => {
    const downbeat = barGridBeat(song, section.startBar);
    return { section, downbeat, sec: gridBeatSec(song, downbeat) };
  });

  return {
    gridNoteDivisor: gridNoteDivisor(timeSignature.label),
    msPerGridBeatExact,
    msPerGridBeat: msPerGridBeatExact && round(msPerGridBeatExact, 7),
    sections: starts.map(({ section, downbeat, sec }, position) => {
      const next = starts[position + 1];
      return {
        id: section.id,
        startBar: section.startBar,
        bars: next ? next.section.startBar - section.startBar : null,
        beats: next ? next.downbeat - downbeat : null,
        startSecExact: sec,
        startSec: round(sec, 3),
        pickupSec: round(gridBeatSec(song, downbeat + section.vocalOffsetBeats), 3),
        endSecExact: next?.sec ?? null,
      };
    }),
  };
}
