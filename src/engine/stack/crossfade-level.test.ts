/*
 * Checks the levels of both slides of a crossfade while the slider moves, before and after it is
 * handed to the arriving slide. Each level is a base scaled by the slider's ratio to where it
 * stood when that base was set.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { createCrossfadeLevel } from './crossfade-level';

it('scales both slides by the slider, then gives the slider to the arriving one', () => {
  const level = createCrossfadeLevel(0.8);
  expect([level.arriving(1), level.leaving()]).toEqual([1, null]);

  level.rampStarts(0.8);
  level.move(0.4);
  expect(level.arriving(1)).toBeCloseTo(0.5, 9);
  // The slider went from 0.8 to 0.4, a ratio of 0.5, and the ramp began at 0.8.
  expect(level.leaving()).toBeCloseTo(0.4, 9);

  expect(level.arrivingOwnsLevel).toBe(false);
  // The null is ignored because the ramp has started: the leaving slide keeps its scaled 0.4 as
  // its new start.
  level.handToArriving(1, null);
  expect(level.arrivingOwnsLevel).toBe(true);
  expect(level.arriving(1)).toBe(1);
  expect(level.leaving()).toBeCloseTo(0.4, 9);

  level.move(0.5);
  expect(level.arriving(1)).toBe(0.5);
  expect(level.leaving()).toBeCloseTo(0.2, 9);
});

it('takes the leaving slide as it sounds when the slider is handed over before the ramp', () => {
  const level = createCrossfadeLevel(0.6);
  level.handToArriving(0.9, 0.6);
  // Half of the 0.9 handed over, so the leaving 0.6 becomes 0.3.
  level.move(0.45);
  expect(level.leaving()).toBeCloseTo(0.3, 9);
  expect(level.arriving(0.9)).toBeCloseTo(0.45, 9);
});

const aLevel = fc.double({ min: 0, max: 1, noNaN: true });

it('leaves both slides alone while the slider rests, and silences both with it', () => {
  // The slider starts at 0.01 or more, as from 0 the ratio stays 1 and nothing would be silenced.
  fc.assert(
    fc.property(fc.double({ min: 0.01, max: 1, noNaN: true }), aLevel, aLevel, (slider, own, leaving) => {
      const level = createCrossfadeLevel(slider);
      level.rampStarts(leaving);
      level.move(slider);
      expect([level.arriving(own), level.leaving()]).toEqual([own, leaving]);
      level.move(0);
      expect([level.arriving(own), level.leaving()]).toEqual([0, 0]);
    }),
  );
});

it('has nothing to scale by when the slider stood at 0', () => {
  const level = createCrossfadeLevel(0);
  level.rampStarts(0);
  level.move(0.7);
  expect([level.arriving(0.9), level.leaving()]).toEqual([0.9, 0]);
});

it('hands over no more than full level', () => {
  const level = createCrossfadeLevel(0.4);
  level.rampStarts(0.8);
  level.move(1);
  level.handToArriving(1, null);
  // The ratio 1 / 0.4 would lift 0.8 to 2, which the handover clamps to 1.
  expect(level.leaving()).toBe(1);
});
