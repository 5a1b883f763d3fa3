/*
 * Runs the window's vitals in a real page, since frames, long tasks and timers need a live thread
 * that can be held up. The thread is blocked once while the three watches look on, and once more,
 * for longer, after they have stopped. The readings are copied between the two, so equal numbers
 * afterwards show that stopping works.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./window-vitals')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./window-vitals.ts', import.meta.url));
});
afterAll(() => real.close());

it('sees a page that is held up, until it stops looking', async () => {
  const seen = await real.module.evaluate(async ({ createWindowVitals }) => {
    const vitals = createWindowVitals();
    const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
    // Spins instead of waiting, because a timeout would leave the thread free.
    const hold = (ms: number) => {
      const until = performance.now() + ms;
      while (performance.now() < until);
    };
    let [worstGapMs, longestTaskMs, beats] = [0, 0, 0];
    const watches = [
      vitals.watchFrames((gapMs) => {
        worstGapMs = Math.max(worstGapMs, gapMs);
      }),
      vitals.watchLongTasks((durationMs) => {
        longestTaskMs = Math.max(longestTaskMs, durationMs);
      }),
      vitals.every(20, () => {
        beats += 1;
      }),
    ];
    await pause(100);
    hold(300);
    // Gives the next frame and the long task's report time to arrive before the watches end.
    await pause(200);
    for (const stop of watches) stop();
    const stopped = { worstGapMs, longestTaskMs, beats };
    hold(600);
    await pause(200);
    return {
      stopped,
      later: { worstGapMs, longestTaskMs, beats },
      heap: vitals.heapBytes(),
      visibility: vitals.visibility(),
    };
  });
  expect(seen.stopped.worstGapMs).toBeGreaterThanOrEqual(300);
  expect(seen.stopped.longestTaskMs).toBeGreaterThanOrEqual(300);
  expect(seen.stopped.beats).toBeGreaterThan(1);
  expect(seen.later).toEqual(seen.stopped);
  expect(seen.heap).toBeGreaterThan(0);
  expect(seen.visibility).toBe('visible');
});
