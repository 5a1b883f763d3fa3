import type { WindowRole } from '../../shared/ipc/define';
import type { TransitionStart } from '../../shared/ipc/playback-pushes';
import type { PlaybackApiOf } from '../../shared/ipc/surfaces';
import { type FieldFacts, type Log, reasonOf } from '../../shared/log';
import type { PreparedSlide, PreparedTransition } from '../../shared/playback/prepared-slide';
import type { PlaybackPublicState } from '../../shared/playback/session-records';
import { NotSeekable } from '../players/not-seekable';
import type { GroupLayerPlayer } from '../players/protocol';
import type { SlideEngine } from '../slide-engine/slide-engine';
import type { LayerFactory } from '../stack/mounted-layer';
import { bindDeskPushes } from './desk-pushes';
import { type SharedBackground, sharedBackgroundOf } from './group-layer';
import { bindReports } from './reports';
import { strayedFromSec } from './session-position';
import { bindSongPushes, tellSong } from './song-pushes';
import { type ClientRole, createSubscriptions } from './subscriptions';

/**
 * Binds a window's engine to the session, which decides all that plays: its pushes become engine calls, and a window that
 * the room hears reports back. A window that comes late, or was unseen, finds its place from the session's state.
 */
export interface EngineClient {
  /** The operator's level, where it is told ahead of the state. */
  setVolume(volume: number): void;
  /** Silent, whatever level the session tells, until what it answers is called: from then on its next word counts. */
  mute(): () => void;
  /** For a window that is seen again: what plays goes back to where the session is, if it has come away from it. */
  resyncFromLastState(): Promise<void>;
  /** The engine stays, for the window to dispose. */
  dispose(): void;
}

export interface EngineClientOptions {
  readonly engine: DrivenEngine;
  readonly api: PlaybackApiOf<WindowRole>;
  readonly role: ClientRole;
  readonly log: Log;
  /** What the session has told already: a paused one tells nothing more. */
  readonly lastState?: PlaybackPublicState | null;
  /** Builds what the slides of a group play over. */
  readonly groupBackground: (shared: SharedBackground) => LayerFactory<GroupLayerPlayer>;
}

export type DrivenEngine = Omit<SlideEngine, 'bedTrackSink' | 'stageElement' | 'playerContext' | 'dispose'>;

/** A slide, by the occupancy that the session shows it under. */
interface Shown {
  readonly slideId: string;
  readonly occupancyId: string;
}

/** The slide that the session has put on this stage. */
interface OnStage extends Shown {
  /** A slide that is up opens only once; after that it plays on from where it is. */
  phase: 'coming' | 'failed' | 'up' | 'opened';
  /** Whether the engine plays, and with it what a crossfade brings in. A slide that is cut to has still to be told. */
  plays: boolean;
}

/** The session's last crossfade. It waits for the slide before to be up, and may land here later than in the session. */
type Crossfade = Shown &
  (
    | { readonly state: 'waiting'; readonly slide: PreparedSlide; readonly start: TransitionStart }
    | { readonly state: 'running' | 'landed'; readonly done: Promise<void> }
  );

export function createEngineClient(options: EngineClientOptions): EngineClient {
  const { engine, api, role, log, groupBackground } = options;
  const subscriptions = createSubscriptions(api, role, log);
  const { on, keep } = subscriptions;
  const isMirror = role === 'mirror';
  let state: PlaybackPublicState | null = null;
  let onStage: OnStage | null = null;
  let crossfade: Crossfade | null = null;
  let isMuted = false;

  const refused = (what: string, facts: FieldFacts) => (failure: unknown) =>
    log.warn('console.warn', {
      msg: `engineClient: ${what} refused`,
      ...facts,
      clientRole: role,
      reason: reasonOf(failure),
    });

  async function load(slide: PreparedSlide, occupancyId: string) {
    const own: OnStage = { slideId: slide.id, occupancyId, phase: 'coming', plays: onStage?.plays ?? false };
    onStage = own;
    crossfade = null;
    bringGroup(slide, 0);
    try {
      const loading = engine.load(slide, occupancyId);
      // Only now: a fade from before would go with the slide before.
      if (state?.isBlack && String(state.occupancyId) === occupancyId) engine.pauseFade(0);
      await loading;
      own.phase = 'up';
    } catch (failure) {
      own.phase = 'failed';
      refused('load', { slideId: slide.id })(failure);
    }
    // By now another slide may have the stage, or the session be over.
    if (state && isInStep(state)) await findPlace(state);
    if (onStage === own) beginCrossfade();
  }

  function followVolume({ volume, occupancyId }: PlaybackPublicState) {
    if (!isMuted) engine.setVolume(volume, String(occupancyId));
  }

  /** The slide has missed what the session was told of it until now. */
  async function findPlace(found: PlaybackPublicState) {
    followVolume(found);
    tellSong(engine.song, found, { withTaps: true });
    if (found.lapIsSlideEnd && !isCrossing()) engine.setLoopArmed(false);
    if (found.isPlaying) followTransport(found);
    else await resync(found);
  }

  /** The session tells of a new slide a moment before it sends it. */
  function isInStep({ occupancyId }: PlaybackPublicState): boolean {
    const isUp = onStage?.phase === 'up' || onStage?.phase === 'opened';
    return isUp && onStage?.occupancyId === String(occupancyId);
  }

  const isCrossing = () => crossfade !== null && crossfade.state !== 'landed';

  function followTransport(next: PlaybackPublicState) {
    if (!onStage) return;
    if (!next.isPlaying) {
      if (onStage.plays) {
        // One that the session has landed may still run here, and would play on.
        engine.finishCrossfade();
        engine.pause();
      }
      onStage.plays = false;
    } else if (isInStep(next) && !(onStage.plays && onStage.phase === 'opened')) {
      const atSec = openingSec(onStage, next);
      onStage.phase = 'opened';
      onStage.plays = true;
      engine.play(atSec).catch(refused('play', { slideId: onStage.slideId }));
    }
  }

  /** Anything but its start only for a resumed item, and for a slide that the room hears already. */
  function openingSec({ phase }: OnStage, { startAtSec, ...next }: PlaybackPublicState): number | undefined {
    if (phase === 'opened') return undefined;
    return startAtSec ?? strayedFromSec(next, engine.time()) ?? undefined;
  }

  async function seek(toSec: number) {
    if (crossfade?.state === 'landed') {
      const meant = onStage;
      // The session means the slide that it has landed, not the one that may still leave here.
      engine.finishCrossfade();
      await crossfade.done;
      if (onStage !== meant) return;
    }
    await engine.seek(toSec).catch((failure) => {
      // Its position bar is a clock that the session moves by itself.
      if (!(failure instanceof NotSeekable)) refused('seek', { channel: 'playback:seek' })(failure);
    });
  }

  async function resync(found: PlaybackPublicState) {
    const sec = strayedFromSec(found, engine.time());
    if (sec !== null) await seek(sec);
  }

  /** Before the engine is asked for the slide. A cut to one without a group takes the last group away by itself. */
  function bringGroup(slide: PreparedSlide, landsInSec: number) {
    try {
      const shared = sharedBackgroundOf(slide);
      if (shared) engine.enterGroup(shared.key, groupBackground(shared), slide);
      else if (landsInSec > 0) void engine.exitGroup(landsInSec);
    } catch (failure) {
      const { groupId, sharedBackgroundGroup } = slide;
      const facts = { groupId, sharedBackgroundGroup, clientRole: role, reason: reasonOf(failure) };
      log.error('console.error', { msg: 'engineClient: group background refused', ...facts });
    }
  }

  function leaveSession() {
    onStage = null;
    crossfade = null;
    void engine.exitGroup(0);
    engine.stop();
  }

  /** The room will be counted into a song that this copy has begun without the count. */
  function hasMissedCount({ songCountIn, currentSlide, mediaCurrentTime, occupancyId }: PlaybackPublicState): boolean {
    const isNew = !state?.songCountIn && songCountIn !== null && songCountIn.slideId === currentSlide?.id;
    const hasBegun = onStage?.phase === 'opened' && onStage.plays && onStage.occupancyId === String(occupancyId);
    return isMirror && isNew && hasBegun && mediaCurrentTime === null;
  }

  function followState(next: PlaybackPublicState | null) {
    const beginsAnew = next !== null && hasMissedCount(next);
    state = next;
    if (!next) {
      leaveSession();
      return;
    }
    const occupancyId = String(next.occupancyId);
    // Only on an empty stage: any other waits for the slide's own push, which may be a crossfade's.
    if (!onStage && next.currentSlide) void join(next.currentSlide, occupancyId, next.nextSlide);
    else if (beginsAnew && next.currentSlide) void load(next.currentSlide, occupancyId);
    followVolume(next);
    tellSong(engine.song, next, { withTaps: isMirror });
    followTransport(next);
  }

  async function join(slide: PreparedSlide, occupancyId: string, nextSlide: PreparedSlide | null) {
    await load(slide, occupancyId);
    if (nextSlide && onStage?.occupancyId === occupancyId) await engine.preload(nextSlide, occupancyId);
  }

  function showSlide(slide: PreparedSlide, occupancyId: string) {
    const isIt = (shown: Shown | null) => shown?.slideId === slide.id && shown.occupancyId === occupancyId;
    if (isIt(onStage)) return;
    if (onStage && crossfade?.state === 'running' && isIt(crossfade)) {
      crossfade = { ...crossfade, state: 'landed' };
      onStage = { slideId: slide.id, occupancyId, phase: 'opened', plays: onStage.plays };
    } else void load(slide, occupancyId);
  }

  function beginCrossfade() {
    // The engine starts the arriving slide only while it plays itself.
    if (crossfade?.state !== 'waiting' || onStage?.phase === 'coming') return;
    const { slide, slideId, occupancyId, start } = crossfade;
    bringGroup(slide, Math.max(start.fadeInDuration, start.fadeOutDuration));
    if (start.countInBars && slide.song) engine.song.setCountIn({ slideId: slide.id, bars: start.countInBars });
    // A failure comes as an event, also for a crossfade that another one has held up.
    const done = engine.crossfadeTo(slide, occupancyId, transitionOf(start)).catch(() => undefined);
    crossfade = { slideId, occupancyId, state: 'running', done };
  }

  /** The slide that the session counts on isn't there: it is cut to, now or when the session sends it. */
  function crossfadeFailed(occupancyId: string) {
    if (isCrossing() && crossfade?.occupancyId === occupancyId) crossfade = null;
    else if (onStage?.occupancyId === occupancyId && state?.currentSlide?.id === onStage.slideId) {
      void load(state.currentSlide, occupancyId);
    }
  }

  function followLap({ lapIsSlideEnd }: { readonly lapIsSlideEnd: boolean }) {
    if (state) state = { ...state, lapIsSlideEnd };
    engine.setLoopArmed(!lapIsSlideEnd);
  }

  bindDeskPushes(subscriptions, engine);
  bindSongPushes(subscriptions, engine.song, { decides: !isMirror, reportOrder: api.reportSongOrder });
  on('playback:pause-at-end-change', followLap);
  on('playback:pad-at-end-change', followLap);
  on('playback:seek', ({ time }) => {
    // The last state may still tell the place before: a slide that is getting ready must not go back there.
    if (state) state = { ...state, mediaCurrentTime: null };
    void seek(time);
  });
  on('playback:state-update', followState);
  on('playback:slide-change', ({ slide, occupancyId }) => slide && showSlide(slide, String(occupancyId)));
  on('playback:transition-start', (start) => {
    const { nextSlide: slide, nextOccupancyId } = start;
    if (!slide || !onStage) return;
    const occupancyId = nextOccupancyId ?? onStage.occupancyId;
    crossfade = { slideId: slide.id, occupancyId, state: 'waiting', slide, start };
    beginCrossfade();
  });
  on('playback:transition-cancel', () => {
    crossfade = null;
    engine.cancelCrossfade();
  });
  on('playback:transition-complete', engine.finishCrossfade);
  on('playback:preload-slide', ({ slide }) => {
    if (slide) void engine.preload(slide, onStage?.occupancyId ?? slide.id);
  });
  on('playback:ended', () => {
    // The last slide stays up until the session is closed, also one that still comes in here.
    if (onStage) onStage.plays = false;
    engine.finishCrossfade();
    engine.stop();
  });
  keep(engine.on('crossfade-error', ({ occupancyId }) => crossfadeFailed(occupancyId)));
  if (!isMirror) {
    bindReports(subscriptions, engine, api, (reported) => {
      return reported === onStage?.occupancyId || reported === crossfade?.occupancyId;
    });
  }

  if (options.lastState) followState(options.lastState);

  return {
    setVolume(volume) {
      if (state) state = { ...state, volume };
      engine.setVolume(volume);
    },
    mute() {
      isMuted = true;
      engine.setVolume(0);
      return () => {
        isMuted = false;
      };
    },
    async resyncFromLastState() {
      // A crossfade lands by itself, seen or not.
      if (state && isInStep(state) && !isCrossing()) await resync(state);
    },
    dispose() {
      subscriptions.end();
      onStage = null;
      crossfade = null;
    },
  };
}

function transitionOf(start: TransitionStart): PreparedTransition {
  return {
    type: start.type,
    overlapDuration: start.duration,
    fadeOutDuration: start.fadeOutDuration,
    fadeInDuration: start.fadeInDuration,
    fadeOutDelaySec: start.fadeOutDelay,
    autoPadConfig: null,
  };
}
