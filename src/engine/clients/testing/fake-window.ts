/*
 * Gives tests a window's bridge and an engine without media, which note what is asked of them.
 * Bridge sends gather in `sent`, and noted engine and song calls become lines of text in one
 * shared list. A slide asked for by `crossfadeTo` waits in `held`, `release` moves it to
 * `incoming` once no load or other incoming slide is in the way, and `land` makes it `current`;
 * `load` fills `current` directly. The test sets the pace: `ready` lets a load finish, `land` and
 * `failIncoming` end a crossfade, and `push` and `emit` speak for the session and the engine.
 */
import { createPlaybackApi } from '../../../preload/playback-api';
import type { PushChannel, PushContract } from '../../../shared/ipc';
import type { WindowRole } from '../../../shared/ipc/define';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createEmitter } from '../../players/emitter';
import type { PlayerTime } from '../../players/protocol';
import type { EngineEvents } from '../../slide-engine/engine-events';
import type { SongUpNow } from '../../slide-engine/operator/song-up-now';
import type { DrivenEngine } from '../engine-client';

/** A window's bridge and its engine, which tell what is asked of them; the engine's slides are ready when a test says so. */
export function createFakeWindow<Role extends WindowRole>(role: Role) {
  const pushes = createEmitter<{ [Channel in PushChannel]: [payload: PushContract[Channel]] }>();
  const sent: unknown[] = [];
  const bridge = createPlaybackApi(
    {
      invoke: async () => undefined,
      send: (channel, report) => void sent.push([channel, report]),
      sendSync: () => undefined,
      on: pushes.on,
    },
    role,
  );
  const { engine, ...stage } = createFakeEngine();
  return {
    api: bridge,
    sent,
    engine,
    ...stage,
    log: createRecordingLog(),
    groupBackground: () => () => null,
    push: pushes.emit,
  };
}

interface Player {
  readonly slideId: string;
  readonly occupancyId: string;
  plays: boolean;
  /**
   * Set when a crossfade is finished while its slide is still held: the slide then lands in the
   * same step that releases it.
   */
  landsOnStart?: boolean;
}

/** Shows and starts slides as the real engine does, without any media. */
function createFakeEngine() {
  const { on, emit } = createEmitter<EngineEvents>();
  const asked: string[] = [];
  const clock: { time: PlayerTime } = { time: { kind: 'media', currentSec: 0, durationSec: 60 } };
  const refusals = new Map<string, Error>();
  let current: Player | null = null;
  let incoming: Player | null = null;
  let held: Player | null = null;
  // Resolves the load that waits for `ready`. While it is set, `release` keeps a held slide back.
  let loading: (() => void) | null = null;
  let playing = false;

  /** An operation that is only noted. */
  const note =
    (name: string) =>
    (...args: readonly unknown[]): null => {
      // Objects are written as JSON, and so is null, because `typeof null` is 'object':
      // `song.setCountIn` with null reads `song.setCountIn null`, which the filter in `asked`
      // matches. A plain `join` would leave null out.
      asked.push([name, ...args.map((arg) => (typeof arg === 'object' ? JSON.stringify(arg) : arg))].join(' '));
      return null;
    };

  // Notes the call before it refuses, so a failed call is in the list too. A refusal stays in the
  // map and meets each later call of that name.
  async function answer(name: string, ...args: readonly unknown[]) {
    note(name)(...args);
    const refusal = refusals.get(name);
    if (refusal) throw refusal;
  }

  function release() {
    if (!held || incoming || loading) return;
    incoming = { ...held, plays: playing };
    held = null;
    if (incoming.landsOnStart) land();
  }

  function land() {
    if (!incoming) return;
    current = incoming;
    incoming = null;
    // The incoming place is free again, so a slide held behind this one moves up, and may land in
    // turn.
    release();
  }

  const engine: DrivenEngine = {
    async load({ id }, occupancyId) {
      // Lets an earlier load that still waits run to its end. By then `current` is the newer
      // slide, so the check after `await ready` stops the earlier load from releasing anything.
      loading?.();
      [incoming, held] = [null, null];
      const own: Player = { slideId: id, occupancyId, plays: false };
      current = own;
      // The executor runs at once, so `loading` is set before the first await, and a crossfade
      // asked for meanwhile is held.
      const ready = new Promise<void>((resolve) => {
        loading = resolve;
      });
      await answer('load', id, occupancyId).catch((failure) => {
        current = null;
        throw failure;
      });
      await ready;
      if (current === own) release();
    },
    preload: ({ id }) => answer('preload', id),
    async play(atSec) {
      if (current) {
        current.plays = true;
        // Both slides of a running crossfade play. A held one takes its state from `playing` when
        // it is released.
        if (incoming) incoming.plays = true;
        playing = true;
      }
      // Without a position nothing is passed on, so the line reads `play`, with no space after it.
      await answer('play', ...(atSec === undefined ? [] : [atSec]));
    },
    pause() {
      playing = false;
      if (current) current.plays = false;
      note('pause')();
    },
    seek: (toSec) => answer('seek', toSec),
    stop() {
      playing = false;
      [incoming, held] = [null, null];
      if (current) current.plays = false;
      note('stop')();
    },
    time: () => clock.time,
    on,
    async crossfadeTo({ id }, occupancyId, transition) {
      // A newer crossfade replaces the one still held. The slide takes its place before the call
      // is answered, so a refusal doesn't take it back.
      held = { slideId: id, occupancyId, plays: false };
      release();
      await answer('crossfadeTo', id, occupancyId, transition);
    },
    finishCrossfade() {
      // With B incoming and C held, C is marked first; landing B then releases C, which lands at
      // once, and C ends on stage. During a load nothing is incoming, so C lands when the load is
      // done.
      if (held) held.landsOnStart = true;
      land();
    },
    cancelCrossfade() {
      [incoming, held] = [null, null];
      note('cancelCrossfade')();
    },
    setVolume: note('setVolume'),
    enterGroup: (key) => void note('enterGroup')(key),
    exitGroup: (landsInSec) => answer('exitGroup', landsInSec),
    appendGroupBedTracks(groupId) {
      note('appendGroupBedTracks')(groupId);
      return 0;
    },
    pauseFade: note('pauseFade'),
    cancelPauseFade: note('cancelPauseFade'),
    setLoopArmed: note('setLoopArmed'),
    setSplitTrackVolumes: note('setSplitTrackVolumes'),
    setTalkPadLevel: note('setTalkPadLevel'),
    setPlaybackRate: note('setPlaybackRate'),
    setLyricKey: note('setLyricKey'),
    setRateTrim: note('setRateTrim'),
    backdropLanded: note('backdropLanded'),
    applyKeyTempo: note('applyKeyTempo'),
    setSpeakers: note('setSpeakers'),
    setAudioRigs: note('setAudioRigs'),
    song: createFakeSong(note),
  };

  return {
    engine,
    emit,
    clock,
    /** An operation that fails from now on. */
    refuse: (name: string, failure: Error) => void refusals.set(name, failure),
    /** What was asked since the last look, but for the level, which comes with every state. */
    asked: () => asked.splice(0).filter((line) => !/^(setVolume|exitGroup 0|song.setCountIn null)/.test(line)),
    // Empties the same list as `asked`, but drops nothing: a line taken by one is gone for the
    // other.
    all: () => asked.splice(0),
    ready() {
      loading?.();
      loading = null;
    },
    land,
    /** The slide that a crossfade brings in turns out not to play. */
    failIncoming() {
      if (!incoming) return;
      const { slideId, occupancyId } = incoming;
      // Cleared before `release`, which would otherwise keep the held slide back. That slide has
      // moved up by the time listeners hear of the error.
      incoming = null;
      release();
      emit('crossfade-error', { slideId, occupancyId, message: 'No picture.' });
    },
    onStage: () => current && { slideId: current.slideId, plays: current.plays },
  };
}

function createFakeSong(note: (name: string) => (...args: readonly unknown[]) => null): SongUpNow {
  const order = { items: [{ id: 'item', sectionId: 'verse' }], origins: {} };
  const decided = { order, occupancyId: '1' };
  // Notes a slide by its id and a string as it is, then answers the same order under occupancy '1'
  // whatever was asked.
  const decide = (name: string) => (argument?: string | PreparedSlide) => {
    note(`song.${name}`)(typeof argument === 'object' ? argument.id : (argument ?? ''));
    return decided;
  };
  return {
    tapStrip: decide('tapStrip'),
    tapPad: decide('tapPad'),
    applyContent: decide('applyContent'),
    setOrder: note('song.setOrder'),
    setPad: note('song.setPad'),
    setLive: note('song.setLive'),
    setCountIn: note('song.setCountIn'),
    releasePad: note('song.releasePad'),
    takeMixes: note('song.takeMixes'),
    takePad: note('song.takePad'),
    setCueAudition: note('song.setCueAudition'),
    restOnPage: note('song.restOnPage'),
    heard: () => null,
    countInBeat: () => null,
    fadeStarting: () => 0,
    fadeStarted: () => undefined,
    fadeCalledOff: () => undefined,
    cuesBack: () => undefined,
    say: () => undefined,
  };
}

/** Lets everything run that waits for nothing but its turn. */
export async function settle(): Promise<void> {
  // Each `await null` gives one turn to the promise callbacks that are queued. Timers don't get to
  // run in between, so work behind a timeout is still pending afterwards.
  for (let turn = 0; turn < 20; turn += 1) await null;
}
