/*
 * Drives a presenter store with pushes and canned answers and checks that it ends up at what the
 * main process says of the session. The first tests each send a few pushes by hand and compare the
 * state or the recorded calls. The last one runs random steps against createMain, a small model of
 * the main process that holds its messages back in queues, so that questions, answers and pushes
 * cross each other. Only after both queues are drained are the store and the model compared.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { sessionState } from '../../../../window/playback/session-state';
import {
  crossfade,
  playlistOf,
  pushedState,
  SERVICE_ANSWERS,
  slideshow,
  snapshotOf,
} from '../../testing/example-service';
import { openStore, settled } from '../../testing/open-store';

const slide = (id: string, changes: object = {}) => preparedSlide({ id, title: id, slideType: 'media', ...changes });

it('redraws nothing for a push that changes nothing, though each brings records of its own', () => {
  const { onAir, state } = openStore();
  const slides = [slide('a')];
  const facts = {
    songOrder: { items: [{ id: 'x', sectionId: 'verse' }], origins: {} },
    songMix: { heard: 'full', onPlay: null } as const,
  };
  onAir(slides, facts);
  const before = state();
  // Cloning gives each push fresh objects with equal contents, so a comparison by reference would
  // see news a thousand times. The check with toBe is strict the other way round: a single set
  // would replace the state object and fail it.
  for (let count = 0; count < 1000; count += 1) onAir(structuredClone(slides), structuredClone(facts));
  expect(state()).toBe(before);
});

it('shows a service that it comes late to as it stands, also a paused one', async () => {
  const { store, state, stop } = openStore({
    answers: {
      'playback:get-state': () => snapshotOf({ endOverride: 'pauseAtEnd' }),
      'playback:get-session': () => ({ sessionId: 'session-1', snapshot: playlistOf([slide('a')]) }) as never,
    },
  });
  // The store has to stop listening first, because start reads the last stored push just once, as
  // it begins. That push has no running order, so the playlist can come only from the answer to
  // get-session, which counts because its session id matches.
  stop();
  sessionState.setState({ last: pushedState([slide('a')], { isPlaying: false, volume: 0.4 }) });
  store.start();
  await settled();
  expect(state()).toMatchObject({
    snapshot: { isPlaying: false, singleSlideId: null },
    playlist: { id: 'sunday' },
    currentSlide: { id: 'a' },
    volumePercent: 40,
    pauseAtEnd: true,
  });
});

it('looks for the music of a slideshow once each time that the service comes to it', () => {
  const { bridge, onAir } = openStore();
  const slides: PreparedSlide[] = [slide('a'), ...slideshow('show', 2), slide('b')];
  const start = (nextSlide: PreparedSlide | undefined) =>
    bridge.push('playback:transition-start', {
      type: 'crossfade',
      duration: 2,
      fadeInDuration: 2,
      fadeOutDuration: 2,
      fadeOutDelay: 0,
      nextSlide: nextSlide ?? null,
    });
  // Index 1 enters the slideshow and asks once, index 2 stays inside it, and index 3 leaves. The
  // fade towards slides[1] asks a second time, the cancel puts the place back on slide b, and so
  // the same fade asks a third time.
  for (const currentIndex of [0, 1, 2, 3]) onAir(slides, { currentIndex });
  start(slides[1]);
  bridge.push('playback:transition-cancel', {});
  start(slides[1]);
  expect(bridge.calls('playback:refresh-group-bed-tracks')).toEqual([['show'], ['show'], ['show']]);
});

it('counts down to the end of both fades, or to the first beat', () => {
  const { bridge, onAir, state } = openStore();
  onAir([slide('a'), slide('b')]);
  const fade = { ...crossfade(), type: 'crossfade', duration: 4, fadeInDuration: 4, fadeOutDuration: 4 } as const;
  // The fade in ends after 4 seconds, the fade out after 1 + 4 = 5, and the longer one counts. The
  // label needs both count-in bars and a next slide.
  bridge.push('playback:transition-start', { ...fade, fadeOutDelay: 1, nextSlide: slide('b'), countInBars: 2 });
  expect(state().transition).toEqual({ label: 'Count-in', seconds: 5, endsAt: 5000 });
  onAir([slide('a'), slide('b')], { currentIndex: 1 });
  expect(state().transition).toBeNull();
});

/** The main process, as far as it is told and asked here; what it sends arrives in order, and late. */
function createMain() {
  // Pushes and answers share this one queue, so they arrive in the order in which they were sent.
  const sent: (() => void)[] = [];
  const { bridge, store, state } = openStore({
    answers: {
      ...SERVICE_ANSWERS,
      'playback:get-state': () => later(() => (session ? snapshotOf({ ...session }) : null)),
      'playback:get-session': () => later(() => null),
      'playback:set-volume': (volume) =>
        later(() => {
          // The volume changes when the question is worked on, not when it is asked. The push is
          // queued before the answer, so the store hears the new level first.
          if (session) session.volume = volume;
          push();
          return { success: true };
        }),
    },
  });
  let opened = 0;
  let occupancyId = 0;
  let session: {
    id: string;
    singleSlideId: string | null;
    volume: number;
    endOverride: 'none' | 'pauseAtEnd' | 'padAtEnd';
    slideId: string;
  } | null = null;

  /** Asked now, worked on at some later moment, and answered later still. */
  const later = <Answer>(answer: () => Answer) =>
    new Promise<Answer>((resolve) => {
      // The answer is worked out when this entry runs, and then waits in the other queue. By the
      // time it arrives, it may describe a session or a slide that is already gone.
      asked.push(() => {
        const value = answer();
        sent.push(() => resolve(value));
      });
    });
  const asked: (() => void)[] = [];

  function push(): void {
    // Built at once and not on arrival, so a later change of the session can't leak into a push
    // that is still under way. Neither singleSlideId nor endOverride is handed over here: the
    // store has to ask for them.
    const told = session && {
      ...pushedState([slide(session.slideId)], { volume: session.volume, occupancyId, playlistId: '' }),
      sessionId: session.id,
    };
    sent.push(() => bridge.push('playback:state-update', told));
  }

  const steps = {
    begin() {
      opened += 1;
      occupancyId += 1;
      // Odd sessions play a single slide and even ones don't: s1 gets slide-1, s2 gets null. A
      // late answer for the wrong session therefore shows up in the comparison.
      const singleSlideId = opened % 2 ? `slide-${opened}` : null;
      session = { id: `s${opened}`, singleSlideId, volume: 1, endOverride: 'none', slideId: `slide-${opened}` };
      push();
    },
    advance() {
      if (!session) return;
      occupancyId += 1;
      // The override falls back to none without a push of its own, so the store has to drop it on
      // seeing the new occupancyId.
      session = { ...session, slideId: `slide-${occupancyId}`, volume: 0.5, endOverride: 'none' };
      push();
    },
    pauseAtEnd() {
      if (!session) return;
      const pauseAtEnd = session.endOverride !== 'pauseAtEnd';
      session.endOverride = pauseAtEnd ? 'pauseAtEnd' : 'none';
      sent.push(() => bridge.push('playback:pause-at-end-change', { pauseAtEnd, lapIsSlideEnd: false }));
    },
    end() {
      session = null;
      push();
    },
    tick: push,
    // Goes by what the store shows, which may be a session that the model has already ended. The
    // request then changes no volume and just pushes null.
    turnVolume: () => void (store.getState().snapshot && store.setVolumePercent(30)),
    work: () => asked.shift()?.(),
    arrive: () => sent.shift()?.(),
  };

  return {
    steps,
    state,
    async finish() {
      // An arrival can make the store ask again and refill the first queue, so each round waits
      // for it to settle before the lengths are read.
      while (asked.length + sent.length > 0) {
        steps.work();
        steps.arrive();
        await settled();
      }
      return session;
    },
  };
}

it('has come to what the main process holds once all is told, whatever was asked and answered meanwhile', async () => {
  const step = fc.constantFrom('begin', 'advance', 'pauseAtEnd', 'end', 'tick', 'turnVolume', 'work', 'arrive');
  await fc.assert(
    fc.asyncProperty(fc.array(step as fc.Arbitrary<keyof ReturnType<typeof createMain>['steps']>), async (taken) => {
      const main = createMain();
      for (const name of taken) {
        main.steps[name]();
        if (name === 'arrive') await settled();
      }
      const session = await main.finish();
      const { snapshot, currentSlide, volumePercent, pauseAtEnd } = main.state();
      expect(snapshot?.sessionId ?? null).toBe(session?.id ?? null);
      // With no session left, only its absence is compared.
      if (!session) return;
      expect([snapshot?.singleSlideId, currentSlide?.id, volumePercent, pauseAtEnd]).toEqual([
        session.singleSlideId,
        session.slideId,
        Math.round(session.volume * 100),
        session.endOverride === 'pauseAtEnd',
      ]);
    }),
    { numRuns: 150 },
  );
});
