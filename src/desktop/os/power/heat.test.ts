/*
 * Checks how trip points and temperatures become one state, and how changes of it are told. Each
 * test writes zone folders like the kernel's into a temporary folder and lets the code read them.
 * The watching test also steers the timer between two looks.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readHeat, watchHeat } from './heat';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'heat-'));
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

/** A part of the computer, with what the kernel does at which heat. */
function setZone(number: number, temp: number, points: Readonly<Record<string, number>> = {}): void {
  const zone = join(folder, `thermal_zone${number}`);
  mkdirSync(zone, { recursive: true });
  writeFileSync(join(zone, 'temp'), `${temp}\n`);
  Object.entries(points).forEach(([type, at], index) => {
    writeFileSync(join(zone, `trip_point_${index}_type`), `${type}\n`);
    writeFileSync(join(zone, `trip_point_${index}_temp`), `${at}\n`);
  });
}

/**
 * The negative point stands for one that was never set: without the check for `at > 0`, each
 * temperature would reach it and be critical.
 */
const POINTS = { passive: 90_000, active: 60_000, critical: 105_000, hot: -274_000 };

test.each([
  [[], null],
  [[45_000], 'nominal'],
  [[45_000, 61_000], 'fair'],
  [[92_000, 61_000], 'serious'],
  [[45_000, 105_000], 'critical'],
])('parts at %j are %s', async (temps, state) => {
  // The worst state of all zones wins: 92_000 passes 90_000 (passive) in one zone and 61_000 only
  // 60_000 (active) in the other, so the answer is serious.
  temps.forEach((temp, index) => void setZone(index, temp, POINTS));
  expect(await readHeat(folder)).toBe(state);
});

test('tells the state at once, and each change of it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  setZone(0, 45_000, POINTS);
  const told: string[] = [];
  watchHeat(folder, (state) => told.push(state));
  await vi.waitFor(() => expect(told).toEqual(['nominal']));
  for (const temp of [46_000, 95_000]) {
    // Without points, only the temperature is rewritten; the trip point files from the first call
    // stay.
    setZone(0, temp);
    // A look sets the next timer only after reading and telling, so one pending timer means that
    // the previous look is over.
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
    vi.runOnlyPendingTimers();
  }
  await vi.waitFor(() => expect(told).toEqual(['nominal', 'serious']));
});
