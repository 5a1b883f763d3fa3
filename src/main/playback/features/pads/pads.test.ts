/*
 * Checks the two ways in which pads enter a running queue: the operator asks for them at the end
 * of a slide, or the service steps out of a slideshow. A helper runs a session with both features
 * over one shared pad step, on a clock that the test moves, and gives back the queue and the log
 * in short form. The cases press a control or let time pass, then look at which pads stand in the
 * queue, which slide is on air and what was logged. They also cover how pads leave again and when
 * the planned bridge returns.
 */
import { expect, it } from 'vitest';
import { noGroupVisual } from '../../../../shared/playback/blank-slide';
import type { GroupBed } from '../../../../shared/playback/prepared-slide';
import type { CountIn } from '../../../../shared/settings/count-in';
import { createPadStep } from '../../testing/pad-step';
import { createSessionRig } from '../../testing/session-rig';
import { connector, film, playlistOf, songSlide, still } from '../../testing/slides';
import { createExitBridge } from './exit-bridge';
import { createPadAtEnd } from './pad-at-end';

function playing(
  slides: Parameters<typeof playlistOf>[0],
  { covers, countIn = 'off' }: { covers?: () => boolean; countIn?: CountIn } = {},
) {
  // Both features get the same chain, so the pads of a slide's end and those out of a slideshow
  // come from the same step.
  const chain = [createPadStep(covers)];
  const rig = createSessionRig({
    countIn,
    fileSeconds: { one: 30, two: 30, three: 30 },
    features: (session, log) => ({
      padAtEnd: createPadAtEnd({ session, chain, log }),
      exitBridge: createExitBridge({ session, chain, log }),
    }),
  });
  // The clock of a case counts from here: a film of 30 s that starts now is over at 30 000 ms.
  rig.session.start(playlistOf(slides));
  rig.session.play();
  return {
    ...rig,
    /** The queue by its keys and ids, in which a pad is told by its key alone. */
    queue: () => rig.session.getPlaylistInfo()?.slides.map(({ id }) => id.replace(/pseudo_pad_(.+)_\d+/, 'pad $1')),
    /** What the log was told of pads since the last look. */
    logged: () =>
      rig.log.lines
        .splice(0)
        .filter(({ name }) => name.includes('-at-end'))
        .map(({ name, payload }) => [name.replace('playback.', ''), payload]),
  };
}

/**
 * A null key stands for a slide that can lend no pad, neither for its own end nor for the slide
 * before it.
 */
const song = (id: string, musicKey: string | null, transition = connector()) => film(id, { musicKey, transition });
/**
 * Its id reads as "pad planned" in the queue, so a case can tell it from the pads that the step
 * builds, which are named by their key.
 */
const planned = film('pseudo_pad_planned_0', { musicKey: 'B', isPseudo: true, padPurpose: 'link', loop: true });

it('ends a slide on pads in its key and the next, in place of the bridge that was planned', () => {
  const { session, time, queue, logged } = playing([song('one', 'A'), planned, song('two', 'C'), song('three', 'D')]);
  expect(session.getPublicState()?.currentSlide).toMatchObject({ padAtEndOffered: true, padAtEndReady: true });
  // Reading the log also empties it, so the next look shows only what the press below wrote.
  logged();
  expect(session.togglePadAtEnd()).toEqual({ padAtEnd: true });
  // The planned pad is skipped when the next slide is looked up, so the bridge runs from A to C.
  // The one pad set aside is the salvaged count in the log.
  expect(queue()).toEqual(['one', 'pad A', 'pad C', 'two', 'three']);
  expect(logged()).toEqual([
    [
      'pad-at-end.inserted',
      {
        slideId: 'one',
        index: 0,
        key: 'A',
        fromKey: 'A',
        toKey: 'C',
        pads: 2,
        salvaged: 1,
        transitionState: 'idle',
      },
    ],
  ]);
  // The planned pad is out of the queue now, yet the level must reach it, or it would come back at
  // its old volume.
  session.setPadLevel('link', 0.4);
  expect(session.togglePadAtEnd()).toEqual({ padAtEnd: false });
  // The slide's own connector, with its overlap of 2 s, was saved together with the bridge and
  // returns with it.
  expect(session.getPlaylistInfo()?.slides.slice(0, 2)).toMatchObject([
    { id: 'one', transition: { overlapDuration: 2 } },
    { id: planned.id, volume: 0.4 },
  ]);

  session.togglePadAtEnd();
  // At 25.1 s the film is already fading into the first pad, and at 30.6 s the pad has taken over.
  time.pass(25_100);
  expect(session.getState().transitionState).toBe('transitioning');
  time.pass(5500);
  expect(queue()?.[session.getState().currentIndex]).toBe('pad A');
  time.pass(15_000);
  // The last pad holds as long as it sounds, and nothing pulls it away.
  expect(session.getState()).toMatchObject({ transitionState: 'waiting_advance', isPlaying: true });
  expect(queue()?.[session.getState().currentIndex]).toBe('pad C');
  // A pad that sounds isn't taken away by the press; the pads stay queued until another slide is
  // loaded.
  expect(session.togglePadAtEnd()).toEqual({ padAtEnd: false });
  session.next();
  time.pass(3000);
  // Song two stood at place 3 behind two pads. They leave as it loads, so it lands at place 1. The
  // planned bridge lies behind the service by then and isn't restored.
  expect(session.getState()).toMatchObject({ currentSlideId: 'two', currentIndex: 1, isPlaying: true });
  expect(queue()).toEqual(['one', 'two', 'three']);
});

// Both songs are in A, so a single pad makes the bridge and is also the last one.
it.each(['next', 'advance'] as const)('holds the last pad while the song after it is counted in, on %s', (press) => {
  const { session, time, queue, told } = playing([song('one', 'A'), songSlide({ id: 'two', musicKey: 'A' })], {
    countIn: 'twoBars',
  });
  session.togglePadAtEnd();
  time.pass(40_000);
  expect(session.getState().transitionState).toBe('waiting_advance');
  session[press]();
  // The pad must stay on air through the two bars, so the start of the transition is announced
  // while the song isn't loaded yet.
  expect(told('playback:transition-start').at(-1)).toMatchObject({ countInBars: 2, fadeInDuration: 0 });
  expect(queue()?.[session.getState().currentIndex]).toBe('pad A');
  time.pass(10_000);
  expect(session.getState().currentSlideId).toBe('two');
});

it('puts the planned bridge back when the service steps back before the pads', () => {
  const { session, queue } = playing([song('one', 'A'), song('two', 'C'), planned, song('three', 'D')]);
  session.goToSlideByOperator(1);
  session.togglePadAtEnd();
  expect(queue()).toEqual(['one', 'two', 'pad C', 'pad D', 'three']);
  // The target lies before the pads, so they leave, the planned bridge returns and the target's
  // place needs no shift.
  session.previous();
  expect(queue()).toEqual(['one', 'two', 'pad planned', 'three']);
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', endOverride: 'none' });
});

it('goes over to the pads at once when the slide is already being left, and back to what follows', () => {
  const { session, time, queue } = playing([song('one', 'A'), song('two', null), song('three', 'D')]);
  const onAir = () => queue()?.[session.getState().currentIndex];
  // With its overlap of 2 s the film of 30 s is left from 28 s on, so at 29 s the crossfade to
  // song two is under way.
  time.pass(29_000);
  session.togglePadAtEnd();
  expect([onAir(), session.getState().transitionState]).toEqual(['pad A', 'waiting_advance']);

  session.goToSlideByOperator(0);
  session.togglePadAtEnd();
  // The fade into the pad is running at 27 s. Taking the pad back then leaves nothing to fade to,
  // so the service lands on song two.
  time.pass(27_000);
  expect(session.getState().transitionState).toBe('transitioning');
  session.togglePadAtEnd();
  expect([onAir(), session.getState().transitionState, queue()]).toEqual(['two', 'idle', ['one', 'two', 'three']]);
});

const holds = connector({ type: 'pause_until_advanced' });
it.each([
  ['holds by its connector', [song('one', 'A', holds), song('two', 'A')], false],
  ['holds by Pause at End', [song('one', 'A'), song('two', 'A')], true],
  ['was the last one', [song('one', 'A')], false],
])('goes over to the pads at once, out of the black, from a slide that %s', (_case, slides, pauses) => {
  const { session, time, queue, told } = playing(slides);
  if (pauses) session.togglePauseAtEnd();
  // At 32 s the film of 30 s is over and the service stands still, which is where the press has to
  // start it again.
  time.pass(32_000);
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', isPlaying: false });
  session.togglePadAtEnd();
  expect(session.getState()).toMatchObject({ transitionState: 'waiting_advance', isPlaying: true });
  expect(queue()?.[session.getState().currentIndex]).toBe('pad A');
  // The fade to black has ended by now, so there is none to cancel. The press during such a fade,
  // further below, does send the message.
  expect(told('playback:pause-fade-cancel')).toEqual([]);
});

// The first two cases are turned down with a log line each. A slide of a slideshow is turned down
// before its key is looked at, so nothing is logged.
it.each([
  ['a slide without a key', song('one', null), [['pad-at-end.no-key', { slideId: 'one', index: 0 }]]],
  ['a slide in a key without a pad', song('one', 'H'), [['pad-at-end.no-pad', { slideId: 'one', key: 'H' }]]],
  ['a slide of a slideshow', film('one', { musicKey: 'A', isGroupChild: true, groupId: 'show' }), []],
])('changes nothing for %s, and Pause at End stays armed', (_case, slide, lines) => {
  const { session, queue, logged } = playing([slide, still('two')]);
  session.togglePauseAtEnd();
  logged();
  expect(session.togglePadAtEnd()).toEqual({ padAtEnd: false });
  expect(session.getState().endOverride).toBe('pauseAtEnd');
  expect(logged()).toEqual(lines);
  expect(queue()).toEqual(['one', 'two']);
});

it('takes the place of Pause at End, and gives it back', () => {
  const { session, time, queue, told } = playing([song('one', 'A'), still('two')]);
  session.togglePauseAtEnd();
  time.pass(29_000);
  session.togglePadAtEnd();
  // At 29 s the fade of Pause at End is already running and has to be called off once.
  expect(told('playback:pause-fade-cancel')).toHaveLength(1);
  expect(session.getState().endOverride).toBe('padAtEnd');
  // Only one of the two can be armed, so this press also takes the pads out of the queue.
  session.togglePauseAtEnd();
  expect(queue()).toEqual(['one', 'two']);
  time.pass(1500);
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', transitionState: 'waiting_advance' });
});

it('can be pressed as soon as the pad is here', () => {
  let isHere = false;
  const { session, time, features } = playing([song('one', 'A')], { covers: () => isHere });
  const isReady = () => session.getPublicState()?.currentSlide?.padAtEndReady;
  expect(isReady()).toBe(false);
  isHere = true;
  time.pass(1000);
  // The answer is kept per slide and key and isn't asked for again as time passes. Only the news
  // of a landed file clears it.
  expect(isReady()).toBe(false);
  features.padAtEnd.fileLanded();
  expect(isReady()).toBe(true);
});

it('can be pressed where nobody can tell whether the pad is here', () => {
  const { session } = playing([song('one', 'A')], {
    // The failure is caught where the step is asked, and the slide then counts as covered.
    covers: () => {
      throw new Error('disk I/O error');
    },
  });
  expect(session.getPublicState()?.currentSlide?.padAtEndReady).toBe(true);
});

/**
 * A connector of this type at the end of a slideshow means that its pads are still to be built at
 * the step.
 */
const exit = connector({ type: 'auto_pad', autoPadConfig: '{}' });
const bed = { mediaUrl: '', title: null, volume: 1, crossfadeSeconds: 0 };
/**
 * Music of this kind has no key of its own; it becomes known only when a case reports the current
 * track.
 */
const music: GroupBed = {
  ...bed,
  source: 'stock_pool',
  mediaUrl: null,
  title: '',
  artworkImage: null,
  tracks: [],
  pool: { theme: 'warm', piano: true, christmas: false },
};

function slideshow(audio: GroupBed | null, groupLoop = false) {
  const groupBackground = { visual: noGroupVisual, audio };
  // The slides' own key F shows up in no expected queue, because the bed's key replaces it when
  // the pads are built.
  const slot = { isGroupChild: true, groupId: 'show', isPseudo: true, frameDuration: 10, musicKey: 'F' };
  const shared = { ...slot, groupBackground, groupExitTransition: exit, groupLoop };
  // When the slideshow loops, its last slide has no connector, and the way out is known from the
  // exit transition alone.
  return [still('slot 1', shared), still('slot 2', { ...shared, transition: groupLoop ? null : exit })];
}

it("leaves a slideshow by itself on a pad in the key of the music's track", () => {
  const { session, time, queue, logged } = playing([...slideshow(music), song('two', 'C')]);
  // The key has to be told before the step, as the pads are built from the track that plays at
  // that moment.
  session.setCurrentBedTrack({ groupId: 'show', id: 'track', key: 'E' });
  time.pass(14_900);
  expect(queue()).toEqual(['slot 1', 'slot 2', 'two']);
  // The pads come into the queue only between 14.9 s and 15.1 s, when the fade out of the
  // slideshow starts.
  time.pass(200);
  expect(queue()).toEqual(['slot 1', 'slot 2', 'pad E', 'pad C', 'two']);
  time.pass(5000);
  expect(session.getState()).toMatchObject({ currentIndex: 2, isPlaying: true });
  expect(logged()).toEqual([['pad-at-end.exit-bound', { groupId: 'show', key: 'E', pads: 2 }]]);

  // Going back into the slideshow drops both pads, so that the next step out can build them on the
  // track of that time.
  session.previous();
  expect(queue()).toEqual(['slot 1', 'slot 2', 'two']);
  expect(logged()).toEqual([['pad-at-end.exit-pads-dropped', { groupId: 'show', removed: 2 }]]);
});

// Without a reported track the music gives no key, so no pad is built and the step cuts. A single
// file brings its own key D. With no bed at all the key is left to the next slide, which makes one
// pad in C.
it.each([
  ['music that has told no track yet', music, false, ['slot 1', 'slot 2', 'two']],
  ['a bed of one file', { ...bed, fileId: 'bed', key: 'D' }, true, ['slot 1', 'slot 2', 'pad D', 'pad C', 'two']],
  ['no bed', null, true, ['slot 1', 'slot 2', 'pad C', 'two']],
])('steps out of a slideshow with %s', (_case, audio, groupLoop, becomes) => {
  const { session, time, queue } = playing([...slideshow(audio, groupLoop), song('two', 'C')]);
  session.next();
  expect(queue()).toEqual(becomes);
  time.pass(6000);
  // Place 2 holds song two where nothing was built, and otherwise the first pad.
  expect(session.getState().currentIndex).toBe(2);
});

it('steps out of a slideshow over the fade into the pads that the playlist was started with', () => {
  // The last slide now has an ordinary connector and doesn't loop, which tells the step that its
  // pads are in the queue already. It only takes over the fade of 5 s.
  const started = slideshow({ ...bed, fileId: 'bed', key: 'B' }).map((slot) =>
    slot.id === 'slot 2' ? { ...slot, transition: connector({ overlapDuration: 5 }) } : slot,
  );
  const { session, time, queue, told, logged } = playing([...started, planned, song('two', 'C')]);
  session.next();
  expect(told('playback:transition-start')).toMatchObject([{ duration: 5, nextSlide: { id: planned.id } }]);
  time.pass(5100);
  expect(session.getState()).toMatchObject({ currentIndex: 2, isPlaying: true });
  expect([queue(), logged()]).toEqual([['slot 1', 'slot 2', 'pad planned', 'two'], []]);
});

it('builds one bridge however often the operator steps out', () => {
  const { session, queue } = playing([...slideshow(music), song('two', 'C')]);
  session.setCurrentBedTrack({ groupId: 'show', id: 'track', key: 'E' });
  session.quickCrossfade();
  session.togglePauseAtEnd();
  // The second step takes out the pads in E and C before it builds again, so the queue ends with G
  // and C and not with four pads.
  session.setCurrentBedTrack({ groupId: 'show', id: 'next track', key: 'G' });
  session.quickCrossfade();
  expect(queue()).toEqual(['slot 1', 'slot 2', 'pad G', 'pad C', 'two']);
});
