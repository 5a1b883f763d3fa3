/*
 * Plays random runs of session actions against an engine client on a fake window, and checks that
 * the stage ends where the session model says. The model keeps the truth in `onAir` and
 * `occupancyId` and turns each action into pushes. Slides become ready, land or fail on the
 * window's side, so both sides interleave freely. Each run finishes any open fade, tells the state
 * once more and lets the window catch up before comparing.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { preparedSlide } from '../../shared/testing/prepared-slide';
import { publicState } from '../../shared/testing/public-state';
import { createEngineClient } from './engine-client';
import { createFakeWindow, settle } from './testing/fake-window';

const slides = ['a', 'b', 'c'].map((id) => preparedSlide({ id }));

/** Pushes as the session in the main process does, to windows that come and go. */
function createSession() {
  let window = open();
  let occupancyId = 0;
  let onAir: { index: number; isPlaying: boolean; fadingTo: number | null } | null = null;

  function open() {
    const opened = createFakeWindow('output');
    return { ...opened, client: createEngineClient({ ...opened, role: 'reporter' }) };
  }

  function tell() {
    const { index = 0, isPlaying = false } = onAir ?? {};
    const state = publicState({ occupancyId, isPlaying, currentSlide: slides[index] ?? null });
    // With nothing on air the push is null, not a state with an empty slide.
    window.push('playback:state-update', onAir && state);
  }

  function cancel() {
    if (!onAir || onAir.fadingTo === null) return;
    onAir.fadingTo = null;
    window.push('playback:transition-cancel', {});
  }

  function load(index: number) {
    // Counts up even when the same slide is loaded again, and isn't reset by a stop or a new
    // window.
    occupancyId += 1;
    // Play or pause carries over: a cut to 1 from a paused slide 0 gives index 1, still paused.
    // From a stop there is nothing to spread, so it plays.
    onAir = { isPlaying: true, ...onAir, index, fadingTo: null };
    tell();
    window.push('playback:slide-change', { index, slide: slides[index] ?? null, anchorSlideId: null, occupancyId });
  }

  return {
    cut(index: number) {
      cancel();
      load(index);
    },
    fade(index: number) {
      if (!onAir) return;
      cancel();
      onAir.fadingTo = index;
      window.push('playback:transition-start', {
        type: 'crossfade',
        duration: 2,
        fadeInDuration: 2,
        fadeOutDuration: 2,
        fadeOutDelay: 0,
        nextSlide: slides[index] ?? null,
        nextOccupancyId: String(occupancyId + 1),
      });
    },
    landFade(early: boolean) {
      if (!onAir || onAir.fadingTo === null) return;
      // When early, the window hears that the fade is complete before it hears of the new state.
      if (early) window.push('playback:transition-complete', {});
      load(onAir.fadingTo);
    },
    /** In a crossfade, a pause cuts to the slide that arrives. */
    playOrPause() {
      if (!onAir) return;
      // Read before `cancel` clears it. The flip below also comes before `load`, which then
      // carries the pause over to the arriving slide.
      const target = onAir.fadingTo;
      onAir.isPlaying = !onAir.isPlaying;
      if (target === null || onAir.isPlaying) {
        tell();
        return;
      }
      cancel();
      load(target);
    },
    stop() {
      onAir = null;
      tell();
    },
    // The session goes on unchanged, and the new window knows nothing of it until the next push.
    reopenWindow() {
      window.client.dispose();
      window = open();
    },
    // A function, since `reopenWindow` replaces the window.
    window: () => window,
    tell,
    expected: () => onAir && { slideId: slides[onAir.index]?.id, plays: onAir.isPlaying },
  };
}

it('whatever the order of pushes and of slides that are ready, the window ends where the session is', async () => {
  const index = fc.nat(slides.length - 1);
  // A value listed twice is drawn twice as often: two in three of the first kind are fades.
  const step = fc.oneof(
    { weight: 3, arbitrary: fc.record({ do: fc.constantFrom('cut', 'fade', 'fade'), index }) },
    { weight: 3, arbitrary: fc.record({ do: fc.constant('landFade'), early: fc.boolean() }) },
    { weight: 3, arbitrary: fc.record({ do: fc.constantFrom('ready', 'ready', 'land', 'failIncoming') }) },
    { weight: 3, arbitrary: fc.record({ do: fc.constant('playOrPause') }) },
    { weight: 1, arbitrary: fc.record({ do: fc.constantFrom('stop', 'reopenWindow', 'tell') }) },
  );
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 30, size: 'max' }), async (steps) => {
      const session = createSession();
      for (const each of steps) {
        if ('index' in each) session[each.do](each.index);
        else if ('early' in each) session.landFade(each.early);
        else if (each.do === 'ready' || each.do === 'land' || each.do === 'failIncoming') session.window()[each.do]();
        else session[each.do]();
        // No push comes before all that waits for nothing but its turn has run.
        await settle();
      }
      session.landFade(false);
      session.tell();
      for (let round = 0; round < 4; round += 1) {
        session.window().ready();
        await settle();
        session.window().land();
      }
      // After a stop a slide may remain on the stage, provided that it doesn't play.
      if (session.expected()) expect(session.window().onStage()).toEqual(session.expected());
      else expect(session.window().onStage()?.plays ?? false).toBe(false);
    }),
    { numRuns: 2000 },
  );
});
