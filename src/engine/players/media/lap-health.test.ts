/*
 * Checks the watch over a looping lap with fake timers and a plain object for the media element,
 * whose position the tests move by hand. play() moves the position, then lets one second pass, so
 * each number makes one tick; the recorded log and the restart mock show what came of it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { scheduleLoopHealthCheck } from './lap-health';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function watch() {
  const element = { currentTime: 0, paused: false, ended: false };
  const slide = { intendedPlaying: true };
  const log = createRecordingLog();
  const restart = vi.fn();
  const stop = scheduleLoopHealthCheck({
    element,
    intendedPlaying: () => slide.intendedPlaying,
    restart,
    path: 'seamless',
    log,
  });
  /** Each number is how far the lap comes in one second. */
  function play(...seconds: number[]) {
    for (const advanced of seconds) {
      element.currentTime += advanced;
      vi.advanceTimersByTime(1000);
    }
  }
  return { element, slide, restart, stop, play, told: () => log.lines.map(({ name }) => name) };
}

it('tells once that a lap plays, and again after a pause', () => {
  const { element, slide, play, told, restart, stop } = watch();
  // The first tick only notes the position, so health-ok comes at the second. The jump of -2
  // counts as movement too, as when a lap goes back to its start.
  play(1, 1, 1, -2, 1);
  expect(told()).toEqual(['engine.loop.health-ok']);
  Object.assign(element, { paused: true });
  slide.intendedPlaying = false;
  play(0, 0, 0, 0);
  Object.assign(element, { paused: false });
  slide.intendedPlaying = true;
  play(1, 1, 1);
  expect(told()).toEqual(['engine.loop.health-ok', 'engine.loop.health-paused', 'engine.loop.health-ok']);
  stop();
  // Two still ticks would already restart the lap if the watch were still on.
  play(0, 0, 0);
  expect(restart).not.toHaveBeenCalled();
});

it.each([{ paused: false }, { paused: true }, { ended: true }])(
  'starts a lap over, once, that stands still: %j',
  (state) => {
    const { element, play, told, restart } = watch();
    // Paused here isn't the operator's pause, as intendedPlaying stays true: it counts as standing
    // still.
    Object.assign(element, state);
    // One tick notes the position, the next is the first still one; the third reaches the limit of
    // two.
    play(0, 0);
    expect(restart).not.toHaveBeenCalled();
    play(0, 0, 0, 0, 0);
    expect(restart).toHaveBeenCalledOnce();
    expect(told()).toEqual(['engine.loop.health-stall']);
  },
);
