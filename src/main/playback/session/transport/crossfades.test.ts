/*
 * Checks how one slide fades into the next, by itself or at a press, and what another press, a
 * pause or a new plan does to a fade under way. Each case runs on the rig's simulated clock and
 * compares the slide on air, the transition state and the time shown, often with the messages that
 * were told. The default connector fades for 2 seconds, which most of the timings here rest on.
 */
import { expect, it } from 'vitest';
import { createSessionRig, type RigOptions } from '../../testing/session-rig';
import { connector, film, playlistOf, songSlide, still } from '../../testing/slides';

const FILES = { one: 30, two: 30, three: 30, four: 30, 'package-1': 20 };
const fade = { transition: connector() };
const FILMS = [film('one', fade), film('two', fade), film('three', fade), film('four')];

/**
 * Besides starting the playlist this plays its first 5 seconds and drops the news so far, so the
 * times in the tests below count from there.
 */
function playing(slides: Parameters<typeof playlistOf>[0], options: RigOptions = {}) {
  const rig = createSessionRig({ fileSeconds: FILES, ...options });
  rig.session.start(playlistOf(slides));
  rig.session.play();
  rig.time.pass(5000);
  rig.news();
  // Rounded to a tenth, so that small differences between the clocks do not matter.
  const onAir = () => {
    const state = rig.session.getPublicState();
    return [state?.currentSlideId, state?.transitionState, Number(state?.currentTime.toFixed(1))];
  };
  return { ...rig, onAir };
}

it('fades at the end of a slide, whose clock the next one takes over', () => {
  const { session, time, news, told, onAir } = playing([
    film('one', { transition: connector({ overlapDuration: 3 }) }),
    film('two'),
  ]);
  // The 30-second film fades from 27 s on, and 5 + 22.2 = 27.2 is just after that.
  time.pass(22_200);
  expect(told('playback:transition-start')).toMatchObject([
    {
      duration: 3,
      fadeOutDuration: 3,
      fadeInDuration: 3,
      fadeOutDelay: 0,
      nextSlide: { id: 'two' },
      nextOccupancyId: '2',
      countInBars: 0,
    },
  ]);
  expect(onAir()[1]).toBe('transitioning');
  time.pass(3000);
  // The next slide's clock has run since the fade began, not since it landed, so it already shows
  // the fade's 3 seconds and a little more.
  expect(onAir()).toEqual(['two', 'idle', 3.1]);
  expect(session.getState().rotation).toBe('auto-advance');
  // A landing that comes in its own time tells no such thing; one that a Next brings forward does,
  // as the case for that shows.
  expect(news()).not.toContain('transition-complete');
});

it('brings a slide that is shorter than the fade no further than its end', () => {
  const { time, onAir } = playing([
    still('one', { transition: connector({ overlapDuration: 8 }) }),
    still('two', { frameDuration: 5 }),
    still('three'),
  ]);
  // At 5 + 25.05 = 30.05 s the first picture has just ended. The second stands at its full 5
  // seconds, not at the 8 of the fade.
  time.pass(25_050);
  expect(onAir()).toEqual(['two', 'idle', 5]);
});

it.each([
  ['soon after a step', 499, 'idle'],
  ['half a second after it', 500, 'transitioning'],
])('a Next %s', (_, afterMs, becomes) => {
  const { session, time, onAir } = playing([film('one'), ...FILMS.slice(1)]);
  // The first film has no connector, so this step is a cut. The fade asked for next belongs to the
  // second film, and at exactly 500 ms it is allowed again.
  session.next();
  time.pass(afterMs);
  session.next();
  expect(onAir()[1]).toBe(becomes);
});

it('lands a fade where it has got to at the next Next, and cuts at the one after', () => {
  const { session, time, news, onAir } = playing(FILMS);
  session.next();
  time.pass(1000);
  news();
  session.next();
  // The list is exact: an extra message or another order fails here.
  expect(news()).toEqual([
    'next-lands-crossfade',
    'transition-complete',
    'ended',
    'loaded',
    'preload-slide',
    'state-update',
    'slide-change',
  ]);
  expect(onAir()).toEqual(['two', 'idle', 1]);
  // Still within the half second in which a Next cuts, so the connector of 'two' is passed over.
  time.pass(400);
  session.next();
  expect(onAir()).toEqual(['three', 'idle', 0]);
});

it('leaves a slideshow by its connector from the slide that its own fade brings', () => {
  const groupExitTransition = connector({ overlapDuration: 4 });
  const shown = { ...fade, isGroupChild: true, groupId: 'show', groupExitTransition, frameDuration: 10 };
  const { session, time, told, onAir } = playing([still('one', shown), still('two', shown), film('three')]);
  // At 9 s the slideshow's own fade, begun at 8 s, is halfway.
  time.pass(4000);
  session.next();
  expect(onAir()).toEqual(['two', 'transitioning', 0]);
  expect(told('playback:transition-start').at(-1)).toMatchObject({ duration: 4, nextSlide: { id: 'three' } });
  // The first fade is landed and not called off, since the exit has to start from the slide that
  // it was bringing in.
  expect(told('playback:transition-cancel')).toEqual([]);
  time.pass(4000);
  expect(onAir()).toEqual(['three', 'idle', 4]);
});

it('goes on with the fade that Crossfade now asks for again', () => {
  const { session, time, told, onAir } = playing(FILMS);
  // The methods are called without their object, so they must not depend on this. All presses fall
  // within the first fade, which keeps its start and lands after 2 seconds.
  for (const press of [session.next, session.quickCrossfade, session.quickCrossfade]) {
    press();
    time.pass(500);
  }
  expect(told('playback:transition-start')).toHaveLength(1);
  time.pass(500);
  expect(onAir()).toEqual(['two', 'idle', 2]);
});

it('leaves a slide that came in while the transport rested at its start', () => {
  const { session, time, onAir } = playing(FILMS);
  session.pause();
  session.quickCrossfade();
  // Long enough for the fade to land, yet the clock of the new slide does not move while paused.
  time.pass(2000);
  expect(onAir()).toEqual(['two', 'idle', 0]);
});

it('gives a picture that was still fading in its full time', () => {
  const { session, time, onAir } = playing([film('one', fade), still('picture')]);
  session.next();
  time.pass(1000);
  session.next();
  // Unlike a film, which lands at the second it has reached, a picture starts at 0.
  expect(onAir()).toEqual(['picture', 'idle', 0]);
});

it.each<[what: string, happens: (rig: ReturnType<typeof playing>) => unknown]>([
  ['the slide loses its end', (rig) => rig.forFeatures()?.retime()],
  ['its triggers are planned anew', (rig) => rig.forFeatures()?.replan()],
  [
    'a player reports that it has ended',
    (rig) => rig.session.handleOutputMediaEnded({ currentTime: 30, duration: 30, occupancyId: null }),
  ],
  ['the operator presses Play', (rig) => rig.session.play()],
])('lands a fade although %s meanwhile', (_, happens) => {
  // Turned on once the fade runs: from then on whatever asks for the length gets one without end,
  // and the landing must not depend on it.
  let endless = false;
  const rig = playing(FILMS, { features: { song: { lengthOf: () => (endless ? Number.POSITIVE_INFINITY : 30) } } });
  rig.time.pass(23_500);
  expect(rig.onAir()[1]).toBe('transitioning');
  endless = true;
  happens(rig);
  rig.time.pass(2000);
  // The time is left out, since only the landing matters here.
  expect(rig.onAir().slice(0, 2)).toEqual(['two', 'idle']);
});

it('lands a fade that began before the player had opened at its resume point', () => {
  const rig = createSessionRig({ withoutWindow: true, fileSeconds: FILES });
  rig.session.start(playlistOf(FILMS), { resumeAt: { index: 0, seconds: 10 } });
  rig.session.play();
  rig.session.quickCrossfade();
  // The first report comes after the fade has begun and carries the resume point, not a position
  // near 0.
  rig.session.updateMediaTime({ currentTime: 10, duration: 30, occupancyId: '1' });
  rig.time.pass(2000);
  expect(rig.session.getState().currentSlideId).toBe('two');
});

it('counts a song in over the slide before, and lands on its downbeat', () => {
  const { session, time, told, onAir } = playing([film('one', fade), songSlide()], { countIn: 'twoBars' });
  session.next();
  // Two bars take 4 seconds here. The old slide fades out over them and the song does not fade in,
  // so its clock starts at 0 on landing.
  expect(told('playback:transition-start')).toMatchObject([
    { duration: 4, fadeInDuration: 0, fadeOutDuration: 4, countInBars: 2 },
  ]);
  time.pass(4000);
  expect(onAir()).toEqual(['slide-1', 'idle', 0]);
});

it('pauses the song that the band already plays, and calls off a count that it has not reached', () => {
  const pad = film('one', { ...fade, padPurpose: 'link' });
  // The downbeat falls at 4 seconds, so one pause comes 100 ms before it and the other 100 ms
  // after. In both the song is left on air, at 0 or at the 0.1 it has played.
  const paused = [3900, 4100].map((afterMs) => {
    const { session, time, news, onAir } = playing([pad, songSlide()], { countIn: 'twoBars' });
    session.next();
    time.pass(afterMs);
    // Empties the news, so that the first entry afterwards is what the pause itself caused.
    news();
    session.pause();
    return [...onAir(), news()[0]];
  });
  expect(paused).toEqual([
    ['slide-1', 'idle', 0, 'transition-cancel'],
    ['slide-1', 'idle', 0.1, 'pause-lands-count'],
  ]);
});
