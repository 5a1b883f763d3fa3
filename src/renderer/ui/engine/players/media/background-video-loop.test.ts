/*
 * Pins down when a background clip's next lap is warmed up and when its crossfade is due. A plain
 * object stands in for the video, so each test sets the clock by writing currentTime and then asks
 * the loop what it answers there.
 */
import { expect, it, vi } from 'vitest';
import { createBackgroundVideoLoop } from './background-video-loop';

function loopOf(duration: number, configuredFadeSeconds: number, src = 'file:///harbour.mp4') {
  const video = { currentTime: 0, duration, src };
  // The clone starts at 7 so that a later reading of 0 shows the loop rewound it.
  const makeClone = vi.fn(() => ({ currentTime: 7 }) as HTMLVideoElement);
  return { video, makeClone, loop: createBackgroundVideoLoop({ video, configuredFadeSeconds, makeClone }) };
}

// In the first row, 0 falls back to a fade of 5, warming starts at 16 - 5 - 2 = 9, and the seam
// comes half a second before the fade's full length remains, at 10.5.
it.each([
  { duration: 16, configured: 0, fade: 5, warmsAt: 9, seamAt: 10.5 },
  { duration: 16, configured: 3, fade: 3, warmsAt: 11, seamAt: 12.5 },
  { duration: 6, configured: 5, fade: 3, warmsAt: 1, seamAt: 2.5 },
  { duration: 1, configured: 5, fade: 0.5, warmsAt: 0, seamAt: 0 },
])('laps a $duration s clip asked to fade for $configured s', ({ duration, configured, fade, warmsAt, seamAt }) => {
  const { video, loop, makeClone } = loopOf(duration, configured);
  expect(loop.fadeSeconds).toBe(fade);
  for (const [at, warm, seam] of [
    [warmsAt - 0.01, false, false],
    [warmsAt, true, warmsAt >= seamAt],
    [seamAt, true, true],
  ] as const) {
    // A clip shorter than fade plus warm-up is due from 0, so there is no earlier moment to try.
    if (at < 0) continue;
    video.currentTime = at;
    expect([loop.maybePreload({ isTransitioning: false }) !== null, loop.atSeam()]).toEqual([warm, seam]);
  }
  expect(makeClone).toHaveBeenCalledOnce();
  expect(loop.preloaded()?.currentTime).toBe(0);
});

it.each([Number.NaN, Number.POSITIVE_INFINITY, 0])('does nothing while the clip is %s s long', (duration) => {
  const { video, loop } = loopOf(duration, 5);
  // Far past any end, so only the missing length can hold the loop back.
  video.currentTime = 100;
  expect([loop.maybePreload({ isTransitioning: false }), loop.atSeam(), loop.fadeSeconds]).toEqual([null, false, 5]);
});

it("puts off only the application's own media while slides cross", () => {
  const stage = { isTransitioning: true };
  const own = loopOf(4, 1, 'qxmedia://play/7');
  const file = loopOf(4, 1);
  // Warming is due from 4 - 1 - 2 = 1, so at 2 only the scheme decides.
  own.video.currentTime = 2;
  file.video.currentTime = 2;
  expect([own.loop.maybePreload(stage) === null, file.loop.maybePreload(stage) === null]).toEqual([true, false]);
  expect(own.loop.maybePreload({ isTransitioning: false })).not.toBeNull();
});
