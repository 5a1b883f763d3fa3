import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createEachFrame } from './each-frame';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** A window whose frames come every 20 ms, or never while it is minimised. */
function createView({ minimised }: { minimised: boolean }) {
  return {
    performance,
    setInterval,
    clearInterval,
    // A minimised window answers 0 and drops the callback, which leaves the 100 ms interval as the
    // one source of steps.
    requestAnimationFrame: (callback: FrameRequestCallback) =>
      minimised ? 0 : Number(setTimeout(() => callback(performance.now()), 20)),
    cancelAnimationFrame: (frame: number) => clearTimeout(frame),
  };
}

// The step answers false from 110 ms on, so the last one comes at 120 with frames and at 200
// without.
it.each<[string, { minimised?: boolean; spared?: boolean }, number[]]>([
  ['every frame', {}, [20, 40, 60, 80, 100, 120]],
  ['a minimised window too', { minimised: true }, [100, 200]],
  ['a few moments of a window that is spared', { spared: true }, [100, 200]],
])('steps through %s, up to the end', async (_, { minimised = false, spared = false }, expected) => {
  const steps: number[] = [];
  createEachFrame(createView({ minimised }), { spared })((elapsedMs) => {
    steps.push(elapsedMs);
    return elapsedMs < 110;
  });
  await vi.advanceTimersByTimeAsync(1000);
  expect(steps).toEqual(expected);
  expect(vi.getTimerCount()).toBe(0);
});

it('steps no more once stopped, even from a step', async () => {
  const step = vi.fn(() => {
    stop();
    return true;
  });
  // The first step comes with a later frame, so `stop` is assigned by then. That frame has already
  // asked for the next one, which stopping must cancel.
  const stop = createEachFrame(createView({ minimised: false }))(step);
  await vi.advanceTimersByTimeAsync(1000);
  expect(step).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});
