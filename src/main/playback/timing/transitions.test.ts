/*
 * Pins the lengths that a connector's fades resolve to, on their own and at a natural end, and the
 * second at which a fade begins. The last test holds two functions to the same answer on what
 * fades at all.
 */
import { expect, it } from 'vitest';
import { connector } from '../testing/slides';
import {
  connectorFade,
  isCrossfade,
  resolveCrossfade,
  resolveSlideEndCrossfade,
  transitionStartAt,
} from './transitions';

// A rise of 4 over a fall of 1 delays the fall by 3, so that both end at 4. An overlap of 0 counts
// as none and gives the default of 2.
it.each([
  ['without fades of its own', { overlapDuration: 3 }, [3, 3, 3, 0, 3]],
  ['with a hard start', { overlapDuration: 3, fadeInDuration: 0 }, [3, 0, 3, 0, 3]],
  ['whose fall is shorter', { fadeInDuration: 4, fadeOutDuration: 1 }, [2, 4, 1, 3, 4]],
  ['without an overlap', { overlapDuration: 0 }, [2, 2, 2, 0, 2]],
])('resolves a connector %s', (_, changes, [overlapSec, fadeInSec, fadeOutSec, fadeOutDelaySec, totalSec]) => {
  const shape = { overlapSec, fadeInSec, fadeOutSec, fadeOutDelaySec, totalSec };
  expect(resolveCrossfade(connector(changes))).toEqual(shape);
});

// The connector's own fade is 5 long. A lead of 6.5 exceeds it, so the fall waits 1.5, and the
// same 1.5 stays off the incoming clock. With 4 left, the lead shrinks to 4 and the own fade
// stands.
it.each([
  ['the whole slide left', Number.POSITIVE_INFINITY, [6.5, 6.5, 5, 1.5, 6.5, 1.5]],
  ['too little left for it', 4, [5, 5, 5, 0, 5, 0]],
])('rises longer at a natural end that asks for it, with %s', (_, availableSec, numbers) => {
  const [overlapSec, fadeInSec, fadeOutSec, fadeOutDelaySec, totalSec, uncarriedSec] = numbers;
  const asking = connector({ overlapDuration: 5, naturalEndLeadSec: 6.5 });
  const shape = { overlapSec, fadeInSec, fadeOutSec, fadeOutDelaySec, totalSec, uncarriedSec };
  expect(resolveSlideEndCrossfade(asking, availableSec)).toEqual(shape);
});

it('starts a fade its own length before the end, or with a slide that is shorter', () => {
  expect([transitionStartAt(10, 3), transitionStartAt(2, 3), transitionStartAt(Number.POSITIVE_INFINITY, 3)]).toEqual([
    7,
    0,
    Number.POSITIVE_INFINITY,
  ]);
});

it.each([
  ['a crossfade', {}, true],
  ['a crossfade of no length', { fadeInDuration: 0, fadeOutDuration: 0 }, false],
  ['a pad that was never built', { type: 'auto_pad' as const }, false],
  ['a hold', { type: 'pause_until_advanced' as const }, false],
])('tells whether %s fades', (_, changes, fades) => {
  expect(isCrossfade(connector(changes))).toBe(fades);
  // A hold must give no length, although its overlap alone would resolve to one.
  expect(connectorFade(connector(changes)).totalSec > 0).toBe(fades);
});
