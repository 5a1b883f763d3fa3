/*
 * Checks the level of a fall, a rise and a rise of no length at single moments, their edges
 * included, and how long each one changes.
 */
import { expect, it } from 'vitest';
import { envelopeLevel, envelopeSec, type PadEnvelope } from './envelope';

const down: PadEnvelope = { kind: 'down', sec: 1.5, db: -19, closeSec: 0.015 };
const up: PadEnvelope = { kind: 'up', sec: 2, db: -9, openSec: 0.005 };
const open: PadEnvelope = { kind: 'up', sec: 0, db: -9, openSec: 0.005 };

// At 1.4925 the fall is 7.5 ms into its 15 ms close, so half the closing curve multiplies 99.5% of
// the decibels. NaN isn't above 0, so a rise counts as not begun.
it.each([
  ['is full before the fall', down, -1, 1],
  ['is full as the fall begins', down, 0, 1],
  ['falls by half its decibels', down, 0.75, 10 ** (-9.5 / 20)],
  ['closes at the end of the fall', down, 1.4925, 10 ** ((-19 * 0.995) / 20) * Math.SQRT1_2],
  ['is silent after it', down, 1.5, 0],
  ['is silent before the rise', up, 0, 0],
  ['has risen by half its decibels', up, 1, 10 ** (-4.5 / 20)],
  ['is full after the rise', up, 2, 1],
  ['only opens where there is no time to rise', open, 0.0025, Math.SQRT1_2],
  ['is no level of a moment that is none', up, Number.NaN, 0],
])('%s', (_what, envelope, atSec, level) => expect(envelopeLevel(envelope, atSec)).toBeCloseTo(level, 9));

it('lasts as long as its level changes', () => expect([down, up, open].map(envelopeSec)).toEqual([1.5, 2, 0.005]));
