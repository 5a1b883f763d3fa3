/*
 * Drives a playback session by hand where a window would, and checks what the session makes of
 * each report. A test starts a playlist, feeds in positions, ends or failures, and reads back the
 * public state, the messages told or the timeline news. Reports are stamped with occupancy ids:
 * '1' is the first slide put on air, and a fade takes the next id for the slide it brings. Time
 * moves only where a test passes it.
 */
import { expect, it } from 'vitest';
import { createSessionRig, type RigOptions } from '../testing/session-rig';
import { connector, film, playlistOf, still } from '../testing/slides';

/** The tests are the window here. */
function started(slides: Parameters<typeof playlistOf>[0], options: RigOptions = {}, resumeSec?: number) {
  // The spread is shallow, so a test that gives its own fileSeconds replaces this whole table:
  // with { short: 1 }, 'one' has no measured length any more.
  const rig = createSessionRig({ withoutWindow: true, fileSeconds: { one: 200, two: 20, loop: 6 }, ...options });
  // A resumeSec of 0 counts as none, and the slide then starts without a resume point.
  rig.session.start(playlistOf(slides), resumeSec ? { resumeAt: { index: 0, seconds: resumeSec } } : {});
  rig.session.play();
  // The defaults describe the player of 'one' as first slide: stamp '1' and the 200 seconds of its
  // file.
  const report = (currentTime: number, occupancyId: string | null = '1', duration = 200) => ({
    currentTime,
    duration,
    occupancyId,
  });
  const at = () => rig.session.getPublicState()?.currentTime;
  return { ...rig, report, at };
}

it('believes only the player of the slide on air', () => {
  const { session, report, at } = started([film('one'), still('two')]);
  session.updateMediaTime(report(50));
  session.updateMediaTime(report(70, '0'));
  expect(at()).toBe(50);
  // No stamp at all means the slide on air, so 60 is taken where the 70 stamped '0' was not.
  session.updateMediaTime(report(60, null));
  expect(at()).toBe(60);
  for (const nowhere of [Number.NaN, Number.POSITIVE_INFINITY]) session.updateMediaTime(report(nowhere));
  expect(at()).toBe(60);
  // The unstamped report now means the still, which takes no position from a player, so 70 leaves
  // it at 0.
  session.next();
  session.updateMediaTime(report(70, null));
  expect(at()).toBe(0);
});

it('takes no late word of a slide that a fade was to bring for the slide that came instead', () => {
  const { session, report, at } = started([film('one'), film('two')]);
  session.quickCrossfade();
  session.previous();
  // The cancelled fade had '2' for its slide, and the slide that previous() put on has an id of
  // its own, so '2' matches nothing.
  session.updateMediaTime(report(12, '2'));
  expect(at()).toBe(0);
  session.quickCrossfade();
  session.start(playlistOf([film('three')]), { confirmed: true });
  // By now '4' belongs to the second fade, which the new start cut off. Ids are not used again, or
  // this report would move 'three' to 12.
  session.updateMediaTime(report(12, '4'));
  expect(at()).toBe(0);
});

it.each([
  ['elsewhere', 0.2, [{ time: 95 }]],
  ['at the resume point', 95.3, []],
])('opens at the resume point when the player opened %s', (_, openedAtSec, seeks) => {
  // With 95 held, a player at 0.2 is 94.8 seconds off and is sent there; one at 95.3 is near
  // enough to be left alone.
  const { session, report, told, at } = started([film('one')], {}, 95);
  expect(session.getPublicState()?.startAtSec).toBe(95);
  session.updateMediaTime(report(openedAtSec));
  expect(at()).toBe(95);
  expect(told('playback:seek')).toEqual(seeks);
  // What the player still reports from where it opened doesn't move the transport back.
  session.updateMediaTime(report(openedAtSec));
  // Rounded because a player that opened at 95.3 may now lead the clock by its own position.
  expect(Math.round(at() ?? 0)).toBe(95);
  expect(session.getPublicState()?.startAtSec).toBeUndefined();
});

it('opens where the operator has sought to meanwhile', () => {
  const { session, report, at } = started([film('one')], {}, 95);
  // A seek before the first report moves the held start itself, so the player's 95 opens the slide
  // at 20.
  session.seek(20);
  expect(session.getPublicState()?.startAtSec).toBe(20);
  session.updateMediaTime(report(95));
  expect(at()).toBe(20);
});

it('tells a window that opens later where the operator has sought to before the slide began', () => {
  const { session } = createSessionRig({ withoutWindow: true, fileSeconds: { one: 60 } });
  session.start(playlistOf([film('one', { startTime: 5 })]));
  session.seek(20);
  // A seek counts from the start of the slide, startAtSec from the start of the file: 5 + 20 = 25.
  expect(session.getPublicState()?.startAtSec).toBe(25);
});

it('drops what a player reported before a seek reached it, also that it had ended', () => {
  const { session, time, report, at } = started([film('one'), film('two')]);
  session.updateMediaTime(report(199));
  session.seek(30);
  // 199.95 lies right before the end of the 200-second film. Taken at its word, it would undo the
  // seek to 30 and bring the advance to 'two'.
  session.updateMediaTime(report(199.95));
  session.handleOutputMediaEnded(report(200));
  expect(session.getState().currentSlideId).toBe('one');
  expect(at()).toBe(30);
  // The wait for the player to land is bounded by time: after 1001 ms a report of 80 counts,
  // though the seek went to 30.
  time.pass(1001);
  session.updateMediaTime(report(80));
  expect(at()).toBe(80);
});

it.each([
  [30, 45, 30],
  [30, -5, 0],
  [30, Number.NaN, 10],
  [30, Number.POSITIVE_INFINITY, 10],
])('on a slide of %i seconds, seeks to %d as %i', (_, askedSec, landsSec) => {
  const { session, at } = started([still('one')]);
  // The first seek gives a position other than 0, which shows that NaN and Infinity leave it
  // alone, while 45 and -5 are held to the slide's range of 0 to 30.
  session.seek(10);
  session.seek(askedSec);
  expect(at()).toBe(landsSec);
});

it('takes the word of a player whose file ends early, once', () => {
  const { session, report, news } = started([film('one'), film('two')]);
  session.updateMediaTime(report(150));
  news();
  session.handleOutputMediaEnded(report(150));
  // By the second report 'two' is on air, so stamp '1' is stale and ends nothing more.
  session.handleOutputMediaEnded(report(150));
  expect(news()).toEqual([
    'advance-ended-signal',
    'advance-won',
    'ended',
    'loaded',
    'state-update',
    'slide-change',
    'advance-ended-stale',
  ]);
});

it('leaves a slide that fades to its landing', () => {
  const { session, report, news } = started([film('one', { transition: connector() }), film('two')]);
  // 1.5 seconds before the end the connector's fade is already running. The end at 200 is then
  // only noted, and the fade brings 'two'.
  session.updateMediaTime(report(198.5));
  news();
  session.handleOutputMediaEnded(report(200));
  expect(news()).toEqual(['advance-ended-transitioning']);
});

it('ends a film that has played out before the fade that brings it landed', () => {
  const { session, time, report } = started([film('one'), film('short'), still('three')], {
    fileSeconds: { short: 1 },
  });
  session.quickCrossfade();
  time.pass(1000);
  // The end of 'short' arrives while the fade still brings it. The session has to remember it, as
  // the player doesn't repeat it after the landing; 'three' follows within 100 ms of the check at
  // 2000 ms.
  session.handleOutputMediaEnded(report(1, '2', 1));
  time.pass(1000);
  expect(session.getState().currentSlideId).toBe('short');
  time.pass(100);
  expect(session.getState()).toMatchObject({ currentSlideId: 'three', isPlaying: true });
});

it('times a film that nobody has measured by its player, and ends it as its connector says', () => {
  const { session, report } = started([film('unknown', { transition: connector() }), film('two')]);
  // The first report brings the length of 30 seconds. From then on the connector can be timed:
  // position 5 leaves the session idle, 28.5 starts the fade.
  session.updateMediaTime(report(5, '1', 30));
  expect(session.getPublicState()).toMatchObject({ slideDuration: 30, transitionState: 'idle' });
  session.updateMediaTime(report(28.5, '1', 30));
  expect(session.getPublicState()).toMatchObject({ transitionState: 'transitioning' });
});

it('goes on from a film whose length nobody knows once it has played out, and from one that never plays', () => {
  const { session, time, report } = started([film('unknown'), film('broken'), still('three')]);
  // An infinite duration teaches no length, so only the end report at 150 can move this film on.
  session.updateMediaTime(report(150, '1', Number.POSITIVE_INFINITY));
  session.handleOutputMediaEnded(report(150, '1', Number.POSITIVE_INFINITY));
  expect(session.getState()).toMatchObject({ currentSlideId: 'broken', isPlaying: true });
  // Nothing is ever reported for 'broken'. It is kept at 9 seconds and given up by 11.
  time.pass(9000);
  expect(session.getState().currentSlideId).toBe('broken');
  time.pass(2000);
  expect(session.getState()).toMatchObject({ currentSlideId: 'three', isPlaying: true });
});

it('lets a loop go on for ever, unless its lap is the end of the slide', () => {
  const rig = started([film('loop', { loop: true }), film('two')]);
  const lap = rig.report(6, '1', 6);
  // The same lap report is sent twice. At first nothing ends the loop and it plays on; once pause
  // at end is on, the lap is the end and the session stops to wait.
  rig.session.handleOutputMediaEnded(lap);
  expect(rig.session.getState().isPlaying).toBe(true);

  rig.session.togglePauseAtEnd();
  expect(rig.session.getPublicState()?.lapIsSlideEnd).toBe(true);
  rig.session.handleOutputMediaEnded(lap);
  expect(rig.session.getState()).toMatchObject({ transitionState: 'waiting_advance', isPlaying: false });
});

/**
 * The null message makes the session fall back on its own text, 'Media error'.
 */
const FAILED = { code: 4, message: null, occupancyId: '1' };
it.each<[what: string, mediaUrl: string | null, playedSec: number, failure: string[]]>([
  ['that never began', 'https://media.example/1', 0, ['Media error']],
  ['that has played', 'https://media.example/1', 12, []],
  ['without a source', null, 0, []],
])('reports the failure of an item %s', (_, mediaUrl, playedSec, failure) => {
  const reasons: string[] = [];
  const features = { reports: { failPlay: (_sec: number, reason: string) => void reasons.push(reason) } };
  const { session, log } = createSessionRig({ withoutWindow: true, features });
  // Only a session run as a single item passes a failure on to failPlay, hence asSingle. The log
  // gets its line in all three cases.
  session.startPreview(film('one', { mediaUrl, slideType: mediaUrl ? 'media' : 'song' }), { asSingle: true });
  session.play();
  // For 0 no report is sent at all, which is what tells an item that never began from one that has
  // played.
  if (playedSec) session.updateMediaTime({ currentTime: playedSec, duration: 20, occupancyId: '1' });
  session.handleMediaError(FAILED);
  expect(reasons).toEqual(failure);
  expect(log.lines.some(({ name }) => name === 'playback.media.error')).toBe(true);
});

it('names the incoming slide of a fade when that one fails', () => {
  const { session, log } = started([film('one'), film('two')]);
  session.quickCrossfade();
  // 'one' is still on air here, but stamp '2' is that of the slide the fade brings, so the log
  // must name 'two'.
  session.handleMediaError({ ...FAILED, occupancyId: '2' });
  expect(log.lines.find(({ name }) => name === 'playback.media.error')?.payload?.slideId).toBe('two');
});
