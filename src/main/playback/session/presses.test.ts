/*
 * Puts a session into each of a set of named states, presses each control once, and compares what
 * comes out with a table. A state is a recipe that starts a queue or a single item on a rig and
 * then alternates presses with passing seconds. `stateOf` condenses the public state to a short
 * phrase, so the table needs to name just the presses that change the phrase. After each press a
 * long time passes, to show that the session comes to rest.
 */
import { expect, it } from 'vitest';
import { createSessionRig } from '../testing/session-rig';
import { connector, film, playlistOf, still } from '../testing/slides';
import type { PlaybackSession } from './session';

/**
 * Each slide ends differently: one crossfades by itself, two holds until the operator advances,
 * three is the last. The films last 20 s through the rig's `fileSeconds`, so one is fading at 19 s
 * and two holds at 21 s.
 */
const QUEUE = [
  film('one', { transition: connector() }),
  film('two', { transition: connector({ type: 'pause_until_advanced' }) }),
  still('three'),
];
/**
 * The item carries no length of its own. The rig's `fileSeconds` gives it 20 s, which is why 21 s
 * of play reach past its end.
 */
const ITEM = {
  fileId: 'item',
  mediaUrl: 'qxmedia://play/item',
  mediaType: 'video',
  productId: null,
  variantId: null,
  title: null,
  accessType: null,
  thumbnailUrl: null,
  musicKey: null,
  serveId: null,
  reportPlayback: false,
  fileDurationSeconds: null,
};

type Rig = ReturnType<typeof createSessionRig>;
type Press = (session: PlaybackSession) => unknown;

const play: Press = (session) => session.play();
const pause: Press = (session) => session.pause();
const next: Press = (session) => session.next();
const jumpTo =
  (index: number): Press =>
  (session) =>
    session.goToSlideByOperator(index);

/**
 * These keys are also the columns of `TABLE`. No row names 'jump nowhere', 'seek to 3' or 'exit',
 * so they must leave the phrase alone in each state; index 9 lies outside every queue used here.
 */
const PRESSES: Record<string, Press> = {
  play,
  pause,
  next,
  previous: (session) => session.previous(),
  'jump to one': (session) => session.goToSlideByOperator(0),
  'jump nowhere': (session) => session.goToSlideByOperator(9),
  'seek to 3': (session) => session.seek(3),
  advance: (session) => session.advance(),
  'crossfade now': (session) => session.quickCrossfade(),
  // The promise isn't awaited: the state is read straight after the press, without waiting for the
  // fade to finish.
  exit: (session) => session.fadeOut(),
  stop: (session) => session.stop(),
};

/**
 * Gives back a recipe instead of running it, because each press needs the state built anew on its
 * own rig. In the steps a function is a press and a number is seconds: `play, 5, next, 1` plays
 * for 5 s, presses next and stops 1 s into the fade.
 */
function service(finalAction: string | null, ...steps: (Press | number)[]) {
  return (rig: Rig) => {
    rig.session.start(playlistOf(QUEUE, finalAction));
    walk(rig, steps);
  };
}

function walk({ session, time }: Rig, steps: readonly (Press | number)[]): void {
  for (const step of steps) {
    // Steps count in seconds, the rig's time in milliseconds: 5 passes 5000.
    if (typeof step === 'number') time.pass(step * 1000);
    else step(session);
  }
}

/**
 * The keys must match the rows of `TABLE`. Both are typed by plain strings, so a misspelt name
 * isn't caught by the compiler; its row would find no recipe and stay off air.
 */
const STATES: Record<string, (rig: Rig) => void> = {
  'off air': () => undefined,
  stopping: service(null, play, 5, (session) => session.stop()),
  loaded: service(null),
  playing: service(null, play, 5),
  paused: service(null, play, 5, pause),
  'fading at its end': service(null, play, 19),
  'fading by a press': service(null, play, 5, next, 1),
  'fading while paused': service(null, play, 5, pause, (session) => session.quickCrossfade(), 1),
  holding: service(null, jumpTo(1), play, 21),
  'holding, paused': service(null, jumpTo(1), play, 21, pause),
  'holding, playing': service(null, jumpTo(1), play, 21, play),
  'at the end': service(null, jumpTo(2), play, 31),
  'at the end, paused': service(null, jumpTo(2), play, 31, pause),
  'at the end, with another slide after all': (rig) => {
    // Three has to reach its end while it is still the last slide. Only then does four join, so
    // the hold at the end stands although a slide now follows, and `next` leads to four.
    service(null, jumpTo(2), play, 31)(rig);
    rig.forFeatures()?.changeQueue([...QUEUE, still('four')]);
  },
  'ended by a press': service(null, jumpTo(2), play, 5, next, next),
  'ended before it played': service(null, jumpTo(2), next),
  'past the end': service('exit', jumpTo(2), play, 31),
  exiting: service(null, play, 5, (session) => session.fadeOut()),
  'item playing': (rig) => {
    // A single starts without a playlist, so the steps are walked directly; `service` would start
    // the queue.
    rig.session.startSingle(ITEM);
    walk(rig, [play, 5]);
  },
  'item ended': (rig) => {
    rig.session.startSingle(ITEM);
    walk(rig, [play, 21]);
  },
};

/**
 * Joins slide, transition and transport into one phrase. Three in `waiting_final` with `isPaused`
 * set reads 'three at the end paused', and a session that is neither playing nor paused counts as
 * stopped.
 */
function stateOf({ session }: Rig): string {
  const state = session.getPublicState();
  if (!state) return 'off air';
  const { currentSlideId, transitionState, isPlaying, isPaused } = state;
  const transport = isPlaying ? 'playing' : isPaused ? 'paused' : 'stopped';
  const waiting = { idle: '', transitioning: ' fading', waiting_advance: ' holding', waiting_final: ' at the end' };
  // The id of a single has a prefix that the table leaves out. The waiting texts bring their own
  // leading blank, so an idle slide gives 'one playing' with one blank.
  return `${currentSlideId?.replace('single_', '')}${waiting[transitionState]} ${transport}`;
}

/** What each press makes of each state; one that isn't named leaves it as it is. */
const TABLE: Record<keyof typeof STATES, { is: string } & Partial<Record<keyof typeof PRESSES, string>>> = {
  'off air': { is: 'off air' },
  stopping: { is: 'off air' },
  loaded: {
    is: 'one stopped',
    play: 'one playing',
    pause: 'one paused',
    next: 'two stopped',
    'crossfade now': 'one fading stopped',
  },
  playing: {
    is: 'one playing',
    pause: 'one paused',
    next: 'one fading playing',
    'crossfade now': 'one fading playing',
  },
  paused: { is: 'one paused', play: 'one playing', next: 'two paused', 'crossfade now': 'one fading paused' },
  'fading at its end': {
    is: 'one fading playing',
    pause: 'two paused',
    next: 'two playing',
    previous: 'one playing',
    'jump to one': 'one playing',
  },
  'fading by a press': {
    is: 'one fading playing',
    pause: 'two paused',
    next: 'two playing',
    previous: 'one playing',
    'jump to one': 'one playing',
  },
  'fading while paused': {
    is: 'one fading paused',
    play: 'one fading playing',
    pause: 'two paused',
    next: 'two paused',
    previous: 'one paused',
    'jump to one': 'one paused',
  },
  holding: {
    is: 'two holding stopped',
    play: 'two holding playing',
    pause: 'two holding paused',
    next: 'three playing',
    previous: 'one playing',
    'jump to one': 'one playing',
    advance: 'three playing',
    'crossfade now': 'three playing',
  },
  'holding, paused': {
    is: 'two holding paused',
    play: 'two holding playing',
    next: 'three paused',
    previous: 'one paused',
    'jump to one': 'one paused',
    advance: 'three playing',
    'crossfade now': 'three playing',
  },
  'holding, playing': {
    is: 'two holding playing',
    pause: 'two holding paused',
    next: 'three playing',
    previous: 'one playing',
    'jump to one': 'one playing',
    advance: 'three playing',
    'crossfade now': 'three playing',
  },
  'at the end': {
    is: 'three at the end paused',
    play: 'three playing',
    previous: 'two playing',
    'jump to one': 'one playing',
  },
  'at the end, paused': {
    is: 'three at the end paused',
    play: 'three playing',
    previous: 'two paused',
    'jump to one': 'one paused',
  },
  'at the end, with another slide after all': {
    is: 'three at the end paused',
    play: 'three at the end playing',
    next: 'four playing',
    previous: 'two playing',
    'jump to one': 'one playing',
    advance: 'four playing',
    'crossfade now': 'four playing',
  },
  'ended by a press': {
    is: 'three at the end paused',
    play: 'three at the end playing',
    previous: 'two playing',
    'jump to one': 'one playing',
  },
  'ended before it played': {
    is: 'three at the end paused',
    play: 'three at the end playing',
    previous: 'two paused',
    'jump to one': 'one paused',
  },
  'past the end': {
    is: 'three stopped',
    play: 'three playing',
    pause: 'three paused',
    previous: 'two stopped',
    'jump to one': 'one stopped',
  },
  // The controller ends the session once the fade to black has run.
  exiting: { is: 'one playing', pause: 'one paused' },
  'item playing': { is: 'item playing', pause: 'item paused' },
  'item ended': { is: 'item stopped', play: 'item playing', pause: 'item paused' },
};

it.each(Object.entries(TABLE))('%s', (state, { is, ...changes }) => {
  const becomes = Object.fromEntries(
    Object.entries(PRESSES).map(([name, press]) => {
      // A fresh rig for each press: the one before has been pressed and run for 200 s.
      const rig = createSessionRig({ fileSeconds: { one: 20, two: 20, item: 20 } });
      STATES[state]?.(rig);
      // Checks the recipe before the press, so a state that was built wrongly fails here and isn't
      // taken for an effect of the press.
      expect(stateOf(rig)).toBe(is);
      press(rig.session);
      // Read before time passes, as the table tells what the press does at once.
      const after = stateOf(rig);

      // Nothing is stuck: what plays or fades comes to a place where the operator goes on, or the controller ends the
      // exit.
      rig.time.pass(200_000);
      // A slide that still plays after 200 s fails. 'holding playing' is a place of rest too,
      // since the slide waits for the operator there.
      if (state !== 'exiting' && name !== 'exit')
        expect(stateOf(rig)).toMatch(/off air|stopped$|paused$|holding playing$/);
      return [name, after];
    }),
  );
  const unchanged = Object.fromEntries(Object.keys(PRESSES).map((name) => [name, is]));
  // Later spreads win: all presses start as unchanged, `stop` becomes 'off air', and the row has
  // the last word. For 'loaded' that makes four changes from the row, one from `stop`, and six
  // presses that must keep 'one stopped'.
  expect(becomes).toEqual({ ...unchanged, stop: 'off air', ...changes });
});
