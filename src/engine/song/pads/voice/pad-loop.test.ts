/*
 * Checks where a pad's loop lies and how its seam joins, by arithmetic on frames alone, with no
 * audio graph.
 */
import { expect, it } from 'vitest';
import { blendSeam, padLoop } from './pad-loop';

it.each([
  ['crosses five seconds, half a second before its end', 60, 48_000, { start: 240_000, end: 2_856_000, fade: 240_000 }],
  ['repeats whole when it is too short for that', 10.6, 48_000, { start: 0, end: 508_800, fade: 0 }],
])('%s', (_what, seconds, rate, loop) => expect(padLoop(seconds * rate, rate)).toEqual(loop));

it('ends on a frame that its seconds name exactly', () => {
  // Dividing by 44,100 and multiplying again can miss a whole number by rounding, so padLoop steps
  // its end back until it doesn't; 500 neighbouring lengths try that.
  for (let frames = 1_000_000; frames < 1_000_500; frames += 1) {
    const { end } = padLoop(frames, 44_100);
    expect((end / 44_100) * 44_100).toBe(end);
  }
});

it('leads its end into its top without a step', () => {
  const rate = 100;
  // The same slow wave all along, whose crossing may swell and must never jump.
  const pad = Float32Array.from({ length: 20 * rate }, (_, frame) => Math.sin(frame / 40));
  const loop = padLoop(pad.length, rate);
  blendSeam(pad, loop);
  const looped = [...pad.subarray(0, loop.end), ...pad.subarray(loop.start, loop.end)];
  const steps = looped.slice(1).map((sample, at) => Math.abs(sample - (looped[at] ?? 0)));
  // The wave itself moves at most 1/40 = 0.025 a frame, which leaves room for the swell.
  expect(Math.max(...steps)).toBeLessThan(0.05);
  expect(pad[loop.end - 1]).toBeCloseTo(pad[loop.start - 1] ?? 0, 1);
});
