/*
 * Plays slides on a simulated clock and checks how each one ends when nobody presses anything, and
 * what follows: the next slide, a loop back, a hold or the end. Most cases let time pass to just
 * before or just after the expected moment, then read the session's state, the messages told to
 * the windows and the log. Pictures end on elapsed time, films on what their player tells. With
 * withoutWindow no player answers, so a test sends the reports itself or leaves them out.
 */
import { expect, it } from 'vitest';
import { createSessionRig, type RigOptions } from '../../testing/session-rig';
import { connector, film, playlistOf, still } from '../../testing/slides';

/**
 * A ten-second picture of one slideshow: the shared groupId makes neighbours one group, and
 * changes override any of these fields.
 */
const show = (id: string, changes = {}) =>
  still(id, { isGroupChild: true, groupId: 'show', isPseudo: true, frameDuration: 10, ...changes });

/**
 * Starts the slides as a playlist and presses Play, so a test's time counts from the start of the
 * first slide. The options are spread last: a fileSeconds among them replaces the whole table of
 * 20-second files.
 */
function playing(
  slides: Parameters<typeof playlistOf>[0],
  finalAction: string | null = null,
  options: RigOptions = {},
) {
  const rig = createSessionRig({ fileSeconds: { one: 20, two: 20, item: 20 }, ...options });
  rig.session.start(playlistOf(slides, finalAction));
  rig.session.play();
  return rig;
}

it('ends a picture exactly at its length', () => {
  const { session, time } = playing([still('one'), still('two')]);
  // A still without a frameDuration lasts 30 seconds here, so this stops 100 ms short of its end.
  time.pass(29_900);
  expect(session.getState().currentSlideId).toBe('one');
  time.pass(100);
  expect(session.getState().currentSlideId).toBe('two');
});

it('ends a picture at its length however often its end is planned anew', () => {
  const { session, time } = playing([still('one'), still('two')]);
  // Six hundred rounds of 50 ms make up the 30 seconds. If a new plan counted the full length from
  // its own moment, the end would keep moving away and the picture would stay.
  for (let passedMs = 0; passedMs < 30_000; passedMs += 50) {
    expect(session.getState().currentSlideId).toBe('one');
    session.countInChanged();
    time.pass(50);
  }
  expect(session.getState().currentSlideId).toBe('two');
});

it('goes back to the first slide of a looping slideshow, whose time counts on', () => {
  // Each fade begins a little late, at the next tick.
  const loop = { groupLoop: true, transition: connector(), frameDuration: 9.95 };
  const { session, time, news, told } = playing([show('one', loop), show('two', loop), still('after')]);
  // The default fade takes 2 seconds, so the first is due at 7.95 s. The second slide counts from
  // the start of that fade, and its own is due about 8 s later, near 16 s: at 17 s it is on its
  // way back to 'one'.
  time.pass(17_000);
  expect(session.getPublicState()).toMatchObject({ currentSlideId: 'two', transitionState: 'transitioning' });
  // What follows the last slide of the loop is its first, so that one is preloaded and not
  // 'after'.
  expect(told('playback:preload-slide').map(({ slide }) => slide?.id)).toEqual(['two', 'one']);
  news();
  time.pass(2000);
  expect(news()).toEqual(expect.arrayContaining(['advance-won', 'group-loop-back', 'slide-change']));
  expect(session.getState().rotation).toBe('loop-back');
  const state = session.getPublicState();
  // Looping back is not a restart: the token stays at 0, and the slideshow's time runs on to 17 +
  // 2 = 19 seconds.
  expect(state).toMatchObject({ currentSlideId: 'one', groupRestartToken: 0 });
  expect(state?.slideshowElapsedSec).toBeCloseTo(19, 3);
});

it('steps out of a slideshow at once, and back into one at its start', () => {
  const { session, time } = playing([still('before'), show('one'), show('two'), show('three'), still('after')]);
  session.goToSlideByOperator(1);
  time.pass(11_000);
  expect(session.getState().currentSlideId).toBe('two');
  // From the middle of the slideshow a Next passes over 'three', and the Previous after it lands
  // on the first slide, not on the last.
  session.next();
  expect(session.getState().currentSlideId).toBe('after');
  session.previous();
  expect(session.getState().currentSlideId).toBe('one');
  // The operator has entered the slideshow twice by now, by the jump to index 1 and by this step
  // back.
  expect(session.getPublicState()?.groupRestartToken).toBe(2);
  time.pass(11_000);
  session.previous();
  expect(session.getState().currentSlideId).toBe('before');
});

it('cuts away a film of a slideshow that has fallen silent', () => {
  const silent = film('one', { isGroupChild: true, groupId: 'show', transition: connector() });
  const { session, time, log } = playing([silent, still('two')], null, { withoutWindow: true });
  // No report has come at all, so the whole 20 seconds count as left. With the half second of
  // SILENT_CHILD_SEC the cut is due at 20.5 s, 100 ms after this look.
  time.pass(20_400);
  expect(session.getState().currentSlideId).toBe('one');
  time.pass(100);
  // The connector asks for a crossfade, but an end that comes this late is cut, so no transition
  // is running.
  expect(session.getPublicState()).toMatchObject({ currentSlideId: 'two', transitionState: 'idle' });
  expect(log.lines.filter(({ level }) => level === 'warn')).toEqual([
    {
      level: 'warn',
      name: 'playback.slideshow.child-no-media-time',
      payload: { slideId: 'one', slideDurationSec: 20, lastMediaTimeSec: null },
    },
  ]);
});

it.each([
  ['has gone', false],
  ['is stuck', true],
])('goes on after a film whose player %s, a while after its length', (_case, tellsOn) => {
  const { session, time, log } = playing([film('one', { transition: connector() }), still('two')], null, {
    withoutWindow: true,
  });
  // The stamp names the first slide load; a report with another stamp would count as one from an
  // earlier slide.
  const tell = (currentTime: number) => session.updateMediaTime({ currentTime, duration: 20, occupancyId: '1' });
  const wait = (seconds: number) => {
    for (let tenths = 0; tenths < seconds * 10; tenths += 1) {
      if (tellsOn) tell(12);
      time.pass(100);
    }
  };
  // At 12 of 20 seconds 8 are left. With the 5 of STUCK_SEC, the player may stand still for 13
  // seconds of playing time.
  tell(12);
  wait(5);
  // What was pressed meanwhile gives the player its whole time again.
  session.pause();
  wait(60);
  session.play();
  // A player that tells nothing more has used 5 seconds before the pause, and 5 + 7.9 = 12.9. One
  // that goes on telling 12 gets its 13 seconds anew from Play. Both are 0.1 s short of the cut,
  // and the minute of pause counts for neither.
  wait(tellsOn ? 12.9 : 7.9);
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', isPlaying: true });
  wait(0.2);
  expect(session.getPublicState()).toMatchObject({ currentSlideId: 'two', transitionState: 'idle', isPlaying: true });
  const payload = { slideId: 'one', slideDurationSec: 20, lastMediaTimeSec: 12 };
  expect(log.lines.filter(({ level }) => level === 'warn')).toEqual([
    { level: 'warn', name: 'playback.slide.no-media-time', payload },
  ]);
});

it.each([
  ['a film', {}],
  ['a film of a slideshow', { isGroupChild: true, groupId: 'show' }],
])('plays %s on past its stored length, as long as its player moves', (_case, changes) => {
  const { session, time } = playing([film('one', changes), still('two')], null, { withoutWindow: true });
  const tell = (currentTime: number) => session.updateMediaTime({ currentTime, duration: 40, occupancyId: '1' });
  // The stored length is 20 seconds, so nothing is left in the second half. The reports come every
  // quarter of a second, which stays under the half second that even a slideshow's film is
  // allowed.
  for (let mediaSec = 0; mediaSec < 40; mediaSec += 0.25) {
    tell(mediaSec);
    time.pass(250);
    expect(session.getState().currentSlideId).toBe('one');
  }
  // No time passes after this report: reaching the duration that the player itself tells ends the
  // slide without waiting for a tick.
  tell(40);
  expect(session.getState().currentSlideId).toBe('two');
});

it('goes on with the film on air after the computer has slept', () => {
  const { session, time } = playing([film('one'), still('two')]);
  time.pass(5000);
  time.sleep(3_600_000);
  // The hour asleep does not count as playing or as silence: 5 + 14 = 19 of 20 seconds have
  // played.
  time.pass(14_000);
  expect(session.getState().currentSlideId).toBe('one');
  time.pass(1500);
  expect(session.getState().currentSlideId).toBe('two');
});

it('ends on a cut where a fade finds nothing to land on', () => {
  const { session, time, told } = playing([film('one', { transition: connector() })]);
  // Goes past 18 s, where a two-second fade would begin, and past the end at 20 s.
  time.pass(21_000);
  expect(session.getState()).toMatchObject({ transitionState: 'waiting_final', endOfPlaylist: true });
  expect(told('playback:transition-start')).toEqual([]);
});

/**
 * Where a playlist that does not loop comes to rest: its last slide stays the current one.
 */
const PAST_THE_END = { currentSlideId: 'two', isPlaying: false, endOfPlaylist: true };
it.each([
  ['exit', { ...PAST_THE_END, isPaused: false, transitionState: 'idle' }, 1],
  ['stop', { ...PAST_THE_END, isPaused: false, transitionState: 'idle' }, 1],
  ['loop', { currentSlideId: 'one', isPlaying: true, rotation: 'loop-back', endOfPlaylist: false }, 0],
  [null, { ...PAST_THE_END, isPaused: true, transitionState: 'waiting_final' }, 0],
])('ends a playlist by its final action %s', (finalAction, state, timesEnded) => {
  const { session, time, told } = playing([still('one'), still('two')], finalAction);
  // Two pictures of 30 seconds end at 60 s. Only 'exit' and 'stop' tell the windows that the
  // playlist has ended; without a final action it waits, paused, on the last slide.
  time.pass(60_500);
  expect(session.getState()).toMatchObject(state);
  expect(told('playback:ended')).toHaveLength(timesEnded);
});

it('stands still while the pad of a song holds', () => {
  const rig = playing([still('one')]);
  rig.time.pass(5000);
  const features = rig.forFeatures();
  // The session changes this object in place, so the checks below read its present time from the
  // same reference.
  const live = features?.live();
  if (!live) throw new Error('Nothing is on air');
  const pad = { afterItemId: 'a', holding: true, asked: false, next: false, played: [], returning: null };
  features?.changeSong({ ...live.song, pad });
  rig.time.pass(5000);
  expect(live.currentTime).toBe(5);
  features?.changeSong({ ...live.song, pad: null });
  rig.time.pass(1000);
  expect(live.currentTime).toBe(6);
});

it('plays on from a hold, whatever was pressed in the hold before', () => {
  const hold = { transition: connector({ type: 'pause_until_advanced' }) };
  const { session, time } = playing([still('one', hold), still('two', hold), still('three')]);
  time.pass(30_000);
  session.pause();
  // The pause was pressed in the hold, yet releasing the hold sets the next slide playing;
  // otherwise 'two' would not reach its own hold 30 seconds later.
  session.advance();
  time.pass(30_000);
  expect(session.getState()).toMatchObject({ currentSlideId: 'two', transitionState: 'waiting_advance' });
  session.next();
  expect(session.getState()).toMatchObject({ currentSlideId: 'three', isPlaying: true });
});

it.each([
  ['film', [still('before'), film('one')], 'one'],
  ['slideshow', [still('before'), show('first'), show('second')], 'first'],
])('plays a last %s again from its start once the playlist has ended', (_case, slides, startsAt) => {
  const { session, time } = playing(slides);
  // Either list is over at 50 s: 30 for the picture, then 20 for the film or twice 10 for the
  // slideshow.
  time.pass(60_000);
  expect(session.getState().endOfPlaylist).toBe(true);
  session.play();
  time.pass(4000);
  const state = session.getPublicState();
  // The slideshow starts over at 'first', although 'second' was the slide on air when it ended.
  expect([state?.currentSlideId, state?.isPlaying, Math.round(state?.currentTime ?? 0)]).toEqual([startsAt, true, 4]);
});

it('ends an item when its hold is released, since nothing follows it', () => {
  const { session, time } = createSessionRig();
  session.startPreview(still('one', { transition: connector({ type: 'pause_until_advanced' }) }));
  session.play();
  time.pass(30_000);
  session.seek(29);
  // The seek has left one second to play, so this press plays that second instead of ending the
  // item.
  session.advance();
  expect(session.getState()).toMatchObject({ isPlaying: true, transitionState: 'idle' });
  time.pass(1000);
  expect(session.getState()).toMatchObject({ isPlaying: false, transitionState: 'waiting_advance' });
  // Now the item stands at its end with no slide to go to: it stops there at 30 s, and the next
  // Play starts from 0.
  session.advance();
  expect(session.getPublicState()).toMatchObject({ isPlaying: false, transitionState: 'idle', currentTime: 30 });
  session.play();
  time.pass(4000);
  expect(session.getPublicState()).toMatchObject({ isPlaying: true, currentTime: 4 });
});

it.each([
  ['', false],
  [', also while a preview is reported', true],
])('keeps an item on air when it has ended, and plays it again from its start%s', (_case, previewed) => {
  const entered: number[] = [];
  const { session, time, told } = createSessionRig({
    fileSeconds: { one: 20 },
    features: {
      reports: {
        // Reports an open play from the second entry on, so the replay is also tried while one is
        // running.
        hasOpenPlay: () => previewed && entered.length > 1,
        slideEntered: (_slide, { positionSec }) => void entered.push(positionSec),
      },
    },
  });
  session.startPreview(film('one', { startTime: 5 }), { asSingle: true });
  session.play();
  // The film starts 5 seconds into its 20-second file, so it is over after 15.
  time.pass(16_000);
  expect(session.getPublicState()).toMatchObject({ isPlaying: false, mediaCurrentTime: 20, currentSlideId: 'one' });
  session.play();
  // The seek is told in file time, hence 5, while currentTime and the entered positions count from
  // the slide's own start, hence 4 and 0.
  expect(told('playback:seek')).toEqual([{ time: 5 }]);
  time.pass(4000);
  expect(Math.round(session.getPublicState()?.currentTime ?? 0)).toBe(4);
  expect(entered).toEqual([0, 0, 0]);
});
