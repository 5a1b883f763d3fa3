import { expect, it } from 'vitest';
import { crossfadeLevelsAt, crossfadeTiming } from './crossfade-timing';

it.each([
  // in, out: total, delay; at a second: outgoing, incoming
  [3, 3, 3, 0, 1.5, 0.5, 0.5],
  [3, 3, 3, 0, 3, 0, 1],
  [10, 2, 10, 8, 2, 1, 0.2],
  [10, 2, 10, 8, 9, 0.5, 0.9],
  [2, 5, 5, 0, 1, 0.8, 0.5],
  [2, 5, 5, 0, 2, 0.6, 1],
  [4, 0, 4, 4, 2, 1, 0.5],
  [4, 0, 4, 4, 4, 0, 1],
  [0, 4, 4, 0, 0, 1, 1],
  [0, 4, 4, 0, 2, 0.5, 1],
  [0, 0, 0, 0, 0, 0, 1],
])('%d s in and %d s out', (fadeIn, fadeOut, totalSec, fadeOutDelaySec, atSec, outgoing, incoming) => {
  const timing = crossfadeTiming(fadeIn, fadeOut);
  expect(timing).toMatchObject({ totalSec, fadeOutDelaySec });
  const levels = crossfadeLevelsAt(timing, atSec);
  expect(levels.outgoing).toBeCloseTo(outgoing, 9);
  expect(levels.incoming).toBeCloseTo(incoming, 9);
});
