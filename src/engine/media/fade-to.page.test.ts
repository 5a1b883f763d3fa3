/*
 * Plays moves of a gain through an audio graph in a real page and compares the rendered levels
 * with those expected. A move is its time, its kind, the level, its length and perhaps a delay, in
 * seconds. The cases share one page, but `levelsOf` builds a new graph for each, so no level
 * carries over.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/fade-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/fade-page.ts', import.meta.url));
});
afterAll(() => real.close());

/** Levels at 0, 0.1, 0.2 … seconds, after moves at the given times. */
it.each([
  ['straight to its level', 0, [[0.1, 'fade', 1, 0.4]], [0, 0, 0.25, 0.5, 0.75, 1, 1]],
  ['after its delay', 1, [[0, 'fade', 0, 0.2, 0.2]], [1, 1, 1, 0.5, 0, 0]],
  ['at once without a length', 0.5, [[0.1, 'fade', 0, 0]], [0.5, 0, 0]],
  [
    'on from where an earlier way stood',
    0,
    [
      [0, 'fade', 1, 0.4],
      [0.2, 'fade', 0, 0.2],
    ],
    [0, 0.25, 0.5, 0.25, 0, 0],
  ],
  [
    'later, and stays meanwhile where an earlier way stood',
    0,
    [
      [0, 'fade', 1, 0.4],
      [0.2, 'fade', 0, 0.1, 0.2],
    ],
    [0, 0.25, 0.5, 0.5, 0.5, 0, 0],
  ],
  [
    'from a value set in the same moment',
    1,
    [
      [0.1, 'fade', 0, 0],
      [0.11, 'fade', 1, 0.2],
    ],
    [1, 0, 0.45, 0.95, 1],
  ],
  [
    'away from the middle of a crossing',
    0,
    [
      [0, 'cross', 1, 0.2],
      [0.1, 'fade', 0, 0.1],
      [0.3, 'cross', 1, 0.2],
      [0.4, 'cross', 0, 0.2],
    ],
    [0, 0.71, 0, 0, 0.71, 0.5, 0],
  ],
  [
    'away at once from the middle of a fade, and back',
    0,
    [
      [0, 'fade', 1, 0.4],
      [0.2, 'silence', 0, 0],
      [0.3, 'fade', 1, 0.2],
    ],
    [0, 0.25, 0.13, 0, 0.5, 1],
  ],
] as const)('moves a level %s', async (_, initial, moves, expected) => {
  // An expected level stands for a tenth of a second, so seven of them ask for 0.7 seconds of
  // sound.
  const levels = await real.module.evaluate(
    ({ levelsOf }, { initial, moves, lengthSec }) => levelsOf(initial, moves, lengthSec),
    { initial, moves, lengthSec: expected.length / 10 },
  );
  // Levels come for hundredths of a second, so every tenth is read; a difference below 0.05
  // passes.
  expect(expected.map((_, at) => levels[at * 10])).toEqual(expected.map((level) => expect.closeTo(level, 1)));
  const steps = levels.slice(1).map((level, at) => Math.abs(level - (levels[at] ?? 0)));
  // Only what is told to be there at once jumps.
  const mayJump = moves.some(([, , , seconds]) => seconds === 0);
  // The steepest straight way here falls from 0.71 in 0.1 seconds, about 0.07 a hundredth, so 0.16
  // leaves room for it and still catches a click.
  if (!mayJump) expect(Math.max(...steps)).toBeLessThan(0.16);
});
