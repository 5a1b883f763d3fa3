/*
 * Checks the weight tables and the blending between their rows by properties that hold at any
 * speed, then by reading a sine. The tables are built for real, so a change to the band, window or
 * phase count shows up here.
 */
import { expect, it } from 'vitest';
import { createVarispeedKernel, KERNEL_TAPS, kernelTable } from './varispeed-kernel';

const rowOf = (table: Float32Array, phase: number) => [
  ...table.subarray(phase * KERNEL_TAPS, (phase + 1) * KERNEL_TAPS),
];
const sum = (taps: Iterable<number>) => [...taps].reduce((total, tap) => total + tap, 0);

it.each([
  [0.5, 0.92],
  [1, 0.92],
  [1.1, 0.92 / 1.1],
  [48_000 / 44_100, 0.84525],
  [2, 0.46],
])('reading %f frames at a time keeps a band of %f', (ratio, cutoff) => {
  const table = kernelTable(ratio);
  const [first, middle, last] = [0, 256, 512].map((phase) => rowOf(table, phase));
  // Tap 11 lies on the read position at phase 0, where sinc and window are both 1, leaving the
  // cutoff itself.
  expect(first?.[11]).toBeCloseTo(cutoff, 2);
  expect(first?.[23]).toBeCloseTo(0, 9);
  expect(middle).toEqual(middle?.toReversed().map((tap) => expect.closeTo(tap, 7)));
  // Phase 512 is one whole frame on, so its weights are those of phase 0 moved up by one tap.
  expect(last).toEqual([0, ...(first?.slice(0, -1) ?? [])].map((tap) => expect.closeTo(tap, 7)));
  for (let phase = 0; phase <= 512; phase += 1) expect(sum(rowOf(table, phase))).toBeCloseTo(1, 6);
});

it('answers the taps of a place between two frames in one array', () => {
  const kernel = createVarispeedKernel();
  const table = kernelTable(1.1);
  kernel.use(table);
  const taps = kernel.at(0);
  expect([...taps]).toEqual(rowOf(table, 0));
  expect(kernel.at(0.3)).toBe(taps);
  // Place 153.6 blends rows 153 and 154, each of sum 1.
  expect(sum(taps)).toBeCloseTo(1, 6);
  expect([...kernel.at(1 - 1e-9)]).toEqual(rowOf(table, 512).map((tap) => expect.closeTo(tap, 6)));
});

it('reads a low tone between its frames as it is there', () => {
  const kernel = createVarispeedKernel();
  kernel.use(kernelTable(0.9));
  const tone = (frame: number) => Math.sin(frame / 7);
  for (const place of [100.01, 123.456, 150.5, 177.998]) {
    const whole = Math.floor(place);
    // Index 11 is the whole frame: 100.01 reads frames 89 to 112.
    const read = kernel.at(place - whole).reduce((total, tap, index) => total + tap * tone(whole - 11 + index), 0);
    expect(read).toBeCloseTo(tone(place), 3);
  }
});
