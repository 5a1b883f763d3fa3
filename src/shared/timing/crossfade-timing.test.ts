/*
 * Runs pairs of fade lengths through `crossfadeTiming` and reads the levels off the result at
 * chosen moments. Each row thus checks the delay and the total as well as both ramps, also where a
 * fade has no length.
 */
import { expect, it } from 'vitest';
import { crossfadeLevelsAt, crossfadeTiming } from './crossfade-timing';

type Levels = [atSec: number, outgoing: number, incoming: number];

// In the second row the rise takes 10 s and the fall 2 s, so the fall waits 10 - 2 = 8 s. At 9 s
// half of it has run: the outgoing is at 0.5, the incoming at 0.9.
it.each<[fadeInSec: number, fadeOutSec: number, delaySec: number, totalSec: number, levels: Levels[]]>([
  [
    3,
    3,
    0,
    3,
    [
      [0, 1, 0],
      [1.5, 0.5, 0.5],
      [3, 0, 1],
    ],
  ],
  [
    10,
    2,
    8,
    10,
    [
      [2, 1, 0.2],
      [8, 1, 0.8],
      [9, 0.5, 0.9],
      [10, 0, 1],
    ],
  ],
  [
    2,
    5,
    0,
    5,
    [
      [1, 0.8, 0.5],
      [2, 0.6, 1],
      [6, 0, 1],
    ],
  ],
  [
    4,
    0,
    4,
    4,
    [
      [2, 1, 0.5],
      [4, 0, 1],
    ],
  ],
  [
    0,
    4,
    0,
    4,
    [
      [0, 1, 1],
      [2, 0.5, 1],
    ],
  ],
  [0, 0, 0, 0, [[0, 0, 1]]],
])('rises for %d s and falls for %d s', (fadeInSec, fadeOutSec, fadeOutDelaySec, totalSec, levels) => {
  const timing = crossfadeTiming(fadeInSec, fadeOutSec);
  expect(timing).toEqual({ fadeInSec, fadeOutSec, fadeOutDelaySec, totalSec });
  for (const [atSec, outgoing, incoming] of levels) {
    const at = crossfadeLevelsAt(timing, atSec);
    expect(at.outgoing).toBeCloseTo(outgoing, 9);
    expect(at.incoming).toBeCloseTo(incoming, 9);
  }
});
