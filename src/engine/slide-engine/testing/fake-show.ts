/*
 * Sets up a slide engine whose players and group backgrounds are fakes, so that a test decides
 * when a slide is ready and when display frames pass. The registry of `buildEngine` hands out a
 * fake player for each slide of kind `color`, and every player it makes is kept in `players`, in
 * the order built. The fakes write what is asked of them into plain string lists, and the engine's
 * reports and log lines are flattened to strings too, so that tests compare text. The usual order
 * is to call the engine, `settle`, advance `frames`, then read `seen`, `playing` or `told`.
 */
import type { PlayableSlide, PreparedTransition } from '../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createOutputBus } from '../../bus/output-bus';
import { createAudioRouting } from '../../bus/routing/audio-routing';
import { createPlayerEmitter } from '../../players/emitter';
import type { GroupLayerPlayer, PlayerContext, SlidePlayer } from '../../players/protocol';
import { createPlayerRegistry } from '../../players/registry';
import { createManualFrames } from '../../stack/testing/stage';
import type { EngineEvents } from '../engine-events';
import { createSlideEngine } from '../slide-engine';

/**
 * The time report that a playing engine emits on each frame is not among these, so `told` holds
 * just the rarer events.
 */
const EVENTS = ['media-ended', 'media-error', 'media-stall', 'crossfade-error', 'bed-track'] as const;

/** A player that tells what is asked of it, and is ready when a test says so. */
export function createFakePlayer({ container }: PlayerContext, slide: PlayableSlide) {
  const emitter = createPlayerEmitter();
  const asked: string[] = [];
  const picture = document.createElement('p');
  picture.textContent = slide.id;
  let level = 1;
  // The two ends of the promise that `prepare` returned last; null while nothing prepares, which
  // makes `end` harmless then.
  let become: { ready(): void; fail(reason: Error): void } | null = null;
  // Named rather than returned directly, because its own methods write `playing` and `tornDown`
  // back to it.
  const player = {
    slide,
    asked,
    emit: emitter.emit,
    playing: false,
    tornDown: 0,
    get level() {
      return level;
    },
    /** Ends the preparation, if it runs. */
    end(failed = false) {
      if (failed) become?.fail(new Error('No picture.'));
      else become?.ready();
      // Forgotten once used, so a later `end` does nothing until `prepare` is called again.
      become = null;
    },
    prepare() {
      asked.push('prepare');
      container.append(picture);
      // A promise runs its callback at once, so `become` is set by the time `prepare` returns.
      return new Promise<void>((ready, fail) => {
        become = { ready, fail };
      });
    },
    preload: async () => undefined,
    async start(atSec?: number) {
      // An omitted time and an explicit zero stay apart: `start()` leaves `start`, `start(0)`
      // leaves `start 0`.
      asked.push(atSec === undefined ? 'start' : `start ${atSec}`);
      // A start that arrives after the teardown does not count as playing.
      player.playing = player.tornDown === 0;
    },
    pause() {
      asked.push('pause');
      player.playing = false;
    },
    resume() {
      asked.push('resume');
      player.playing = true;
    },
    async seek(toSec: number) {
      asked.push(`seek ${toSec}`);
    },
    fadeIn: (seconds: number) => void asked.push(`in ${seconds}`),
    // The delay is written even when left out: `fadeOut(2)` leaves `out 2 0`.
    fadeOut: (seconds: number, delaySec = 0) => void asked.push(`out ${seconds} ${delaySec}`),
    stop() {
      player.playing = false;
    },
    teardown() {
      // Counted rather than flagged, so that a second teardown shows.
      player.tornDown += 1;
      picture.remove();
      emitter.clear();
    },
    time: () => ({ kind: 'media' as const, currentSec: 3, durationSec: 30 }),
    on: emitter.on,
    // Each call makes a new fader, but all of them read and set the one `level` of this player.
    levelFader: () => ({
      level: () => level,
      setLevel(next: number) {
        // Three decimals take off floating-point tails: 0.30000000000000004 is kept as 0.3.
        level = Math.round(next * 1000) / 1000;
      },
      fadeTo: () => undefined,
    }),
    setLoopArmed: (armed: boolean) => void asked.push(`loop ${armed}`),
    setRateTrim: (factor: number) => void asked.push(`trim ${factor}`),
    setTalkPadLevel: (gain: number) => void asked.push(`pad ${gain}`),
    setPlacement: ({ main }: { main: string }) => void asked.push(main),
  } satisfies SlidePlayer & Record<string, unknown>;
  return player;
}

export type FakePlayer = ReturnType<typeof createFakePlayer>;

/**
 * One context serves every engine built here; the random shows alone build an engine for each run.
 */
const audioContext = new AudioContext();

/** An engine whose slides are ready at once, unless `slow`. Every slide of it has its id for a picture. */
export function buildEngine({ slow = false } = {}) {
  const container = document.createElement('div');
  container.style.cssText = 'width: 640px; height: 360px';
  document.body.append(container);
  const frames = createManualFrames();
  const log = createRecordingLog();
  const players: FakePlayer[] = [];
  const registry = createPlayerRegistry();
  registry.register('color', (context, slide) => {
    const player = createFakePlayer(
      context,
      preparedSlide({ ...slide, slideType: 'background', groupBackground: null }),
    );
    players.push(player);
    // Put off by a microtask because the player is handed out before it is asked to prepare. Ended
    // right here, it would find no preparation to end, and the later one would stay open.
    if (!slow) queueMicrotask(() => player.end());
    return player;
  });
  const routing = createAudioRouting({ mono: false });
  const engine = createSlideEngine({
    container,
    audioContext,
    registry,
    bus: createOutputBus(audioContext),
    host: { role: 'output', muted: false, ccli: true, staticPreview: false },
    log,
    routing,
    eachFrame: frames.eachFrame,
  });
  const told: unknown[] = [];
  for (const name of EVENTS) {
    // A report becomes its event name followed by its values, in the order of its fields.
    engine.on(name, (report: EngineEvents[typeof name][0]) => told.push([name, ...Object.values(report)].join(' ')));
  }
  const { stageElement } = engine;

  return {
    engine,
    players,
    frames,
    log,
    told,
    container,
    routing,
    // In the same form as `told`: a discarded preload with `had` a and `wanted` b reads
    // `engine.preload.discarded a b`.
    lines: () => log.lines.map(({ name, payload }) => [name, ...Object.values(payload ?? {})].join(' ')),
    /** The pictures on stage, from the lowest to the topmost. */
    seen: () =>
      [...stageElement.querySelectorAll<HTMLElement>(':scope > .qx-slot')]
        .sort((a, b) => Number(a.style.zIndex) - Number(b.style.zIndex))
        .flatMap(({ textContent }) => textContent || []),
    // Counts whatever is not torn down, so players that were built ahead and still wait are in it
    // too.
    alive: () => players.filter(({ tornDown }) => tornDown === 0).map(({ slide }) => slide.id),
    playing: () => players.filter(({ playing }) => playing).map(({ slide }) => slide.id),
    /** Enters a group whose background tells what is asked of it; it has a picture, unless it is music alone. */
    enter(key: string, asked: string[], slide?: PlayableSlide, hasVisual = true) {
      engine.enterGroup(key, (element) => ({ ...createFakeBackground(key, element, asked), hasVisual }), slide);
    },
  };
}

function createFakeBackground(key: string, element: HTMLElement, asked: string[]): GroupLayerPlayer {
  // Led by the group's key, so that several groups can write into one list and still be told
  // apart.
  const say = (what: string) => void asked.push(`${key} ${what}`);
  say('built');
  // The random shows find the group layers on stage by this attribute.
  element.dataset.group = key;
  return {
    hasVisual: true,
    prepare: async () => say('prepared'),
    preload: async () => undefined,
    start: async () => say('started'),
    pause: () => say('paused'),
    resume: () => say('resumed'),
    seek: async () => undefined,
    fadeIn: (seconds) => say(`in ${seconds}`),
    fadeOut: (seconds, delaySec = 0) => say(`out ${seconds} ${delaySec}`),
    stop: () => undefined,
    teardown: () => say('gone'),
    time: () => ({ kind: 'elapsed', currentSec: 0, durationSec: 0 }),
    on: () => () => undefined,
    setBedLevel: (level) => say(`bed ${level}`),
    appendTracks: (tracks) => tracks.length,
    setPlacement: ({ main }) => say(main),
  };
}

/** Lets everything run that waits for nothing but its turn. */
export async function settle() {
  // Each await gives way for one microtask turn, so chains of up to about fifty steps finish.
  // Timers do not get to run in between.
  for (let turn = 0; turn < 50; turn += 1) await null;
}

export function slideOf(id: string, changes: Partial<PlayableSlide> = {}) {
  return preparedSlide({ id, ...changes });
}

export function overlap(seconds: number): PreparedTransition {
  return {
    type: 'crossfade',
    overlapDuration: seconds,
    fadeInDuration: null,
    fadeOutDuration: null,
    autoPadConfig: null,
  };
}

/** What has become of a promise. */
export function fateOf(promise: Promise<unknown>) {
  // An object rather than a string, so that the caller sees the change later: `open`, then `done`
  // or the message of the failure.
  const fate = { is: 'open' };
  promise.then(
    () => {
      fate.is = 'done';
    },
    (failure: Error) => {
      fate.is = failure.message;
    },
  );
  return fate;
}
