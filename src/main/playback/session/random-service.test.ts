/*
 * Runs a session through random queues and random steps, and checks rules that hold whatever came
 * before. fast-check draws names from the tables below, and the property builds the queue from
 * them, starts it partway in and applies the steps to one rig. The checks then follow in a fixed
 * order on that same session: it moves on, it pauses, its queue is intact, its occupancies are
 * unambiguous, and it falls silent once stopped.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { createExitBridge } from '../features/pads/exit-bridge';
import { createPadAtEnd, type PadAtEndPorts } from '../features/pads/pad-at-end';
import { createPadStep } from '../testing/pad-step';
import { createSessionRig } from '../testing/session-rig';
import { connector, film, playlistOf, songSlide, still } from '../testing/slides';
import { slideClockSeconds } from '../timing/time-source';

/**
 * The connector is drawn apart from the slide, so odd pairs come up too, such as an overlap of 8 s
 * on the film that lasts 3 s.
 */
const CONNECTORS = {
  cut: null,
  crossfade: connector(),
  'long crossfade': connector({ overlapDuration: 8 }),
  hold: connector({ type: 'pause_until_advanced' }),
  pads: connector({ type: 'auto_pad', autoPadConfig: '{}' }),
};
const inShow = { isGroupChild: true, groupId: 'show', isPseudo: true };
/**
 * A queue may draw the same entry twice, and two entries are built as 'film', so slide ids in a
 * queue aren't unique.
 */
const SLIDES = {
  film: film('film', { musicKey: 'A' }),
  'film shorter than a fade': film('short film'),
  song: songSlide({ musicKey: 'C' }),
  picture: still('picture'),
  'held picture': still('held', { holdUntilAdvanced: true }),
  loop: film('loop', { loop: true }),
  'picture of a slideshow': still('slot', { ...inShow, frameDuration: 5 }),
  'film of a slideshow': film('film', inShow),
  'picture of a looping slideshow': still('slot', { ...inShow, frameDuration: 5, groupLoop: true }),
};
/**
 * Without an occupancy the report doesn't say which slide it belongs to.
 */
const WITHOUT_STAMP = { duration: 20, occupancyId: null };

/**
 * Both pad features work on the same session and the same chain of one step.
 */
function padsIn(ground: Pick<PadAtEndPorts, 'session' | 'log'>) {
  const ports = { ...ground, chain: [createPadStep()] };
  return { padAtEnd: createPadAtEnd(ports), exitBridge: createExitBridge(ports) };
}

type Rig = ReturnType<typeof createSessionRig>;
const STEPS: Record<string, (rig: Rig) => unknown> = {
  play: ({ session }) => session.play(),
  pause: ({ session }) => session.pause(),
  next: ({ session }) => session.next(),
  previous: ({ session }) => session.previous(),
  advance: ({ session }) => session.advance(),
  'crossfade now': ({ session }) => session.quickCrossfade(),
  'pause at end': ({ session }) => session.togglePauseAtEnd(),
  'pad at end': ({ session }) => session.togglePadAtEnd(),
  'jump to the first slide': ({ session }) => session.goToSlideByOperator(0),
  'jump to a slide that is not there': ({ session }) => session.goToSlideByOperator(9),
  'seek back': ({ session }) => session.seek(1),
  'seek to the end': ({ session }) => session.seek(40),
  'a report from elsewhere': ({ session }) => session.updateMediaTime({ ...WITHOUT_STAMP, currentTime: 7 }),
  'a player has ended': ({ session }) => session.handleOutputMediaEnded({ ...WITHOUT_STAMP, currentTime: 20 }),
  'the count-in changes': ({ session }) => session.countInChanged(),
  'the song changes its length': ({ forFeatures }) => forFeatures()?.retime(),
  'the song changes its tempo': ({ forFeatures }) => {
    forFeatures()?.changeRate(0.9);
    forFeatures()?.retime();
  },
  'the service starts again': ({ session }) => {
    // Starts again with the queue as it is now, pads included. `confirmed` is needed, as a
    // playlist on air may otherwise ask for confirmation and stay.
    session.start(playlistOf(session.getPlaylistInfo()?.slides ?? []), { confirmed: true });
    session.play();
  },
  '50 ms': ({ time }) => time.pass(50),
  '1 s': ({ time }) => time.pass(1000),
  '4 s': ({ time }) => time.pass(4000),
  '21 s': ({ time }) => time.pass(21_000),
  'the process is busy for 2 s': ({ time }) => time.stall(2000),
};

/**
 * Draws names rather than values, so a failing run is reported in readable words.
 */
const keyOf = <Name extends string>(table: Readonly<Record<Name, unknown>>) =>
  fc.constantFrom(...(Object.keys(table) as Name[]));

it('keeps a service going, whatever is pressed and reported, and when', () => {
  fc.assert(
    fc.property(
      fc.array(fc.tuple(keyOf(SLIDES), keyOf(CONNECTORS)), { minLength: 1, maxLength: 6 }),
      fc.constantFrom('pause', 'exit', 'loop'),
      fc.array(keyOf(STEPS), { maxLength: 25 }),
      (queue, finalAction, steps) => {
        // Counted within the run, so that fast-check gets the same answers when it replays or
        // shrinks one.
        let asked = 0;
        const rig = createSessionRig({
          fileSeconds: { film: 20, 'short film': 3, loop: 20, 'package-1': 20 },
          countIn: 'twoBars',
          messageMs: 15,
          // A song holds on a pad now and then, and has no end as long as it does.
          features: (session, log) => ({
            ...padsIn({ session, log }),
            song: {
              lengthOf: (slide, fileSec) => {
                asked += 1;
                // Calls for other slides count as well. A song is endless on calls 3, 6, 9 and so
                // on, so its length may change each time it is timed.
                return slide.song && asked % 3 === 0 ? Number.POSITIVE_INFINITY : slideClockSeconds(slide, fileSec);
              },
            },
          }),
        });
        const slides = queue.map(
          ([slide, transition]): PreparedSlide => ({ ...SLIDES[slide], transition: CONNECTORS[transition] }),
        );
        // Resume points that don't fit are covered as well: a queue of one slide has no index 1,
        // and 12 s lies beyond the film of 3 s.
        rig.session.start(playlistOf(slides, finalAction), { resumeAt: { index: 1, seconds: 12 } });
        rig.session.play();
        for (const step of steps) STEPS[step]?.(rig);

        const before = rig.session.getPublicState();
        rig.time.pass(60_000);
        const after = rig.session.getPublicState();
        // A slide without an end may rightly stay on air, so only a finite length obliges the
        // session to go on.
        const runs = before?.isPlaying && Number.isFinite(before.slideDuration) && after?.isPlaying;
        const goesOn =
          runs && before.transitionState !== 'waiting_advance' && after.transitionState !== 'waiting_advance';
        // A fade must land within the minute even if the transport is paused. A hold for the
        // operator is exempt. Progress is read from the occupancy, which also rises when the same
        // slide is loaded again.
        if (before?.transitionState === 'transitioning' || goesOn) {
          expect(after?.occupancyId).toBeGreaterThan(before?.occupancyId ?? 0);
        }

        rig.session.pause();
        // Messages take 15 ms on this rig, so the window has had time to follow the pause.
        rig.time.pass(1000);
        expect(rig.window?.shows()).toEqual({ slideId: rig.session.getState().currentSlideId, plays: false });

        // Pads come and go between the slides, and take none of them along.
        const stored = rig.session.getPlaylistInfo()?.slides.filter(({ padPurpose }) => !padPurpose);
        expect(stored?.map(({ id }) => id)).toEqual(slides.map(({ id }) => id));

        // One occupancy never stands for two slides, and nothing goes on once the service is over.
        const promised = rig
          .told('playback:transition-start')
          .map((fade) => [fade.nextOccupancyId, fade.nextSlide?.id]);
        const loaded = rig.told('playback:slide-change').map((load) => [String(load.occupancyId), load.slide?.id]);
        // Loads come after promises, so a load replaces the promised slide under the same id. A
        // promise that was never loaded finds itself and passes.
        const slideOf = new Map([...promised, ...loaded].map(([occupancyId, slideId]) => [occupancyId, slideId]));
        expect(promised.filter(([occupancyId = '', slideId]) => slideOf.get(occupancyId) !== slideId)).toEqual([]);
        rig.session.stop();
        rig.time.pass(50);
        // The 50 ms let messages under way arrive, and this read clears them. Whatever comes in
        // the next minute was sent after the stop.
        rig.news();
        rig.time.pass(60_000);
        expect(rig.news()).toEqual([]);
      },
    ),
    { numRuns: 500 },
  );
}, 60_000);
