/*
 * Runs a playback session from a test rig through simulated time and checks what the pause-at-end
 * press does to the slide on air. Each test builds its own playing session, lets time pass between
 * presses, and then compares the session's state with the fade messages pushed to the windows. One
 * press arms the pause and the next takes it back, so the order of presses matters, and the passed
 * times add up within a test.
 */
import { expect, it } from 'vitest';
import { createSessionRig, type RigOptions } from '../../testing/session-rig';
import { connector, film, playlistOf, still } from '../../testing/slides';

function playing(slides: Parameters<typeof playlistOf>[0], options: RigOptions = {}) {
  // The options are spread last, so a test that gives its own `fileSeconds` replaces this whole
  // table instead of adding to it.
  const rig = createSessionRig({ fileSeconds: { one: 30, two: 30, loop: 10 }, ...options });
  rig.session.start(playlistOf(slides));
  rig.session.play();
  return rig;
}

const HOLDS = { transitionState: 'waiting_advance', isPlaying: false };
/**
 * Both halves are running totals since the start of the test: [[2, 2], 1] means two fades of 2
 * seconds begun and one of them taken back.
 */
const fades = ({ told }: ReturnType<typeof createSessionRig>) => [
  told('playback:pause-fade-start').map(({ duration }) => duration),
  told('playback:pause-fade-cancel').length,
];

it('fades a slide to black at its end and holds it there', () => {
  const rig = playing([film('one', { transition: connector() }), still('two')]);
  expect(rig.session.togglePauseAtEnd()).toEqual({ pauseAtEnd: true });
  rig.time.pass(27_900);
  expect(fades(rig)).toEqual([[], 0]);
  rig.time.pass(200);
  expect(fades(rig)).toEqual([[2], 0]);
  // Second 28.5 still lies in the fade's last 2 seconds, so of these two seeks just the one to 20
  // takes the fade back. Playing on from 20, the slide reaches 28 again and fades a second time.
  rig.session.seek(28.5);
  rig.session.seek(20);
  expect(fades(rig)).toEqual([[2], 1]);
  rig.time.pass(10_000);
  expect(fades(rig)).toEqual([[2, 2], 1]);
  expect(rig.session.getState()).toMatchObject({ ...HOLDS, currentSlideId: 'one', endOverride: 'pauseAtEnd' });
  expect(rig.session.getPublicState()).toHaveProperty('isBlack');
  rig.session.next();
  expect(rig.session.getPublicState()).not.toHaveProperty('isBlack');
  expect(rig.session.getState()).toMatchObject({ currentSlideId: 'two', isPlaying: true, endOverride: 'none' });
});

it('leaves the black to the windows when a crossfade takes the slide out of it', () => {
  const rig = playing([film('one'), still('two')]);
  rig.session.togglePauseAtEnd();
  rig.time.pass(28_500);
  rig.session.quickCrossfade();
  rig.time.pass(1000);
  // The crossfade clears the running pause fade without a cancel message, so the second count
  // stays 0. It has also disarmed the pause, which is why the next press arms it again.
  expect(fades(rig)).toEqual([[2], 0]);
  // The slide is to end on black after all.
  rig.session.togglePauseAtEnd();
  rig.time.pass(200);
  // That press comes at 28.5 + 1 = 29.5 seconds of a 30 second film, so the new fade gets about
  // the half second that is left, not 2.
  expect(fades(rig)).toEqual([[2, expect.closeTo(0.55, 1)], 0]);
});

// The columns are the slide, the moment in milliseconds, and whether the operator starts a
// crossfade then. In the last case 29,000 + 1200 passes the film's 30 seconds while the crossfade
// still runs.
it.each([
  ["the slide's own crossfade", film('one', { transition: connector() }), 28_500, 0],
  ["an operator's crossfade from a film", film('one'), 20_000, 1],
  ["an operator's crossfade from a picture", still('one'), 20_000, 1],
  ["an operator's crossfade from a film that ends meanwhile", film('one'), 29_000, 1],
])('pressed during %s, still holds the slide at its end', (_case, slide, atMs, pressed) => {
  const rig = playing([slide, still('two')]);
  rig.time.pass(atMs);
  if (pressed) rig.session.quickCrossfade();
  rig.time.pass(1200);
  rig.session.togglePauseAtEnd();
  expect(rig.session.getState()).toMatchObject({ currentSlideId: 'one', transitionState: 'idle', isPlaying: true });
  // Waits out the rest of the 30 seconds: 8800 ms after a start at 20,000. For 29,000 the rest
  // would be -200, so at least 400 ms pass.
  rig.time.pass(Math.max(400, 30_000 - atMs - 1200));
  expect(rig.session.getState()).toMatchObject({ ...HOLDS, currentSlideId: 'one' });
  expect(rig.told('playback:pause-fade-start')).toHaveLength(1);
});

it('fades a slide without an end to pause at once, and takes back the fade or its hold', () => {
  const rig = playing([still('held', { holdUntilAdvanced: true }), still('two')]);
  rig.session.togglePauseAtEnd();
  rig.time.pass(2000);
  rig.session.togglePauseAtEnd();
  expect(fades(rig)).toEqual([[4], 1]);
  // Much longer than the 4 second fade, so a timer left over from it would show up here as a hold.
  rig.time.pass(10_000);
  expect(rig.session.getState()).toMatchObject({ transitionState: 'idle', isPlaying: true });

  rig.session.togglePauseAtEnd();
  rig.time.pass(1000);
  // What was paused inside the fade holds all the same, and goes on by Next.
  rig.session.pause();
  rig.time.pass(3000);
  expect(rig.session.getState()).toMatchObject({ ...HOLDS, isPaused: false });
  rig.session.togglePauseAtEnd();
  expect(rig.session.getState()).toMatchObject({ transitionState: 'idle', isPlaying: true });
  expect(fades(rig)).toEqual([[4, 4], 2]);

  // Next during the fade cuts to the following slide, and the old fade must not put that one into
  // a hold.
  rig.session.togglePauseAtEnd();
  rig.time.pass(1000);
  rig.session.next();
  rig.time.pass(10_000);
  expect(rig.session.getState()).toMatchObject({ currentSlideId: 'two', transitionState: 'idle', isPlaying: true });
});

it('fades to pause where the operator has played on after the last slide', () => {
  const rig = playing([still('held', { holdUntilAdvanced: true })]);
  rig.session.next();
  rig.session.play();
  rig.session.togglePauseAtEnd();
  rig.time.pass(4000);
  expect(rig.session.getState()).toMatchObject(HOLDS);
  // Ended once more, it doesn't hold: there is nothing to go on to.
  rig.session.togglePauseAtEnd();
  // The first press released the hold and this one starts a new fade, so Next ends the playlist
  // while a fade is running.
  rig.session.togglePauseAtEnd();
  rig.session.next();
  rig.time.pass(4000);
  expect(rig.session.getState()).toMatchObject({ transitionState: 'waiting_final', isPaused: true });
});

it('is seen and heard again where the operator plays on after a last slide that has faded to pause', () => {
  const rig = playing([still('held', { holdUntilAdvanced: true })]);
  rig.session.togglePauseAtEnd();
  rig.time.pass(4000);
  rig.session.advance();
  expect(rig.session.getPublicState()).toMatchObject({ transitionState: 'waiting_final', isBlack: true });
  rig.session.play();
  // No fade may follow by itself: the list of starts below still has its single 4.
  rig.time.pass(10_000);
  expect(rig.session.getPublicState()).not.toHaveProperty('isBlack');
  expect(rig.session.getState()).toMatchObject({ isPlaying: true, endOverride: 'none' });
  expect([fades(rig), rig.told('playback:pause-at-end-change').at(-1)?.pauseAtEnd]).toEqual([[[4], 1], false]);
});

it('waits for the lap of a loop, which then ends the slide', () => {
  const rig = playing([film('loop', { loop: true }), still('two')]);
  // 24 seconds are 4 into the third lap of 10, so the slide's end falls at 30: still playing at
  // 27.5, holding at 30.5.
  rig.time.pass(24_000);
  rig.session.togglePauseAtEnd();
  expect(rig.told('playback:pause-at-end-change')).toEqual([{ pauseAtEnd: true, lapIsSlideEnd: true }]);
  rig.time.pass(3500);
  expect(rig.session.getState().isPlaying).toBe(true);
  rig.time.pass(3000);
  expect(rig.session.getState()).toMatchObject(HOLDS);
});
