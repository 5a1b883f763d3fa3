/*
 * Strikes one fixed key for each step: the lane chooses the drum, the mark how hard, and the
 * chords are not consulted.
 */
import type { Playing } from '../plan';
import type { Stage } from '../stage';

/** Each drum's key, and how hard it is struck beside the others. */
const DRUMS: Readonly<Record<string, readonly [number, number]>> = {
  kick: [36, 1.08],
  snare: [38, 1],
  stick: [37, 0.8],
  clap: [39, 0.8],
  brush: [40, 1.25],
  hat: [42, 1.1],
  open: [46, 1],
  ride: [51, 1],
  crash: [49, 0.95],
  swell: [57, 0.8],
  high: [48, 0.9],
  mid: [45, 0.9],
  low: [41, 0.95],
  tambourine: [54, 0.6],
  shaker: [82, 0.5],
  conga: [63, 0.9],
};
const HITS: Readonly<Record<string, number>> = { X: 1.12, x: 0.94, o: 0.74, '-': 0.55 };

export function playDrums({ play }: Stage): Playing {
  return (section, steps) => {
    for (const { lane, mark, beat } of steps) {
      // A lane missing from the table sounds as key 36 at force 1.
      const [key, force] = DRUMS[lane] ?? [36, 1];
      // Marks without an entry count as 1, between x and X.
      play(section, beat, 0.4, key, (HITS[mark] ?? 1) * force);
    }
  };
}
