import type { WindowRole } from '../../shared/ipc/define';
import type { TransitionStart } from '../../shared/ipc/playback-pushes';
import type { PlaybackApiOf } from '../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../shared/log';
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

/** A slide that the session has put on this stage, by the occupancy that it did so under. */
interface Staged {
  readonly slideId: string;
  readonly occupancyId: string;
  isUp: boolean;
  /** A slide opens only once; after that it plays on from where it is. */
  hasOpened: boolean;
}

/** What the session's running crossfade brings in. */
interface Arriving extends Pick<Staged, 'slideId' | 'occupancyId'> {
  /** Whether the engine has been asked for it. */
  hasBegun: boolean;
}

export function createEngineClient(options: EngineClientOptions): EngineClient {
  const { engine, api, role, log, groupBackground } = options;
  const subscriptions = createSubscriptions(api, role, log);
  const { on, keep } = subscriptions;
  const isMirror = role === 'mirror';
  let state: PlaybackPublicState | null = null;
  let staged: Staged | null = null;
  let loading: Promise<void> | null = null;
  let arriving: Arriving | null = null;
  /** The engine's last crossfade, which may land later than the session's. */
  let fading: Promise<void> | null = null;
  /** The slide that was last told to play; null while the engine rests. */
  let playing: Staged | null = null;

  const refused = (what: string, facts: object) => (failure: unknown) =>
    log.warn('console.warn', {
      msg: `engineClient: ${what} refused`,
      ...facts,
      clientRole: role,
      reason: reasonOf(failure),
    });

  function load(slide: PreparedSlide, occupancyId: string): Promise<void> {
    staged = { slideId: slide.id, occupancyId, isUp: false, hasOpened: false };
    arriving = null;
    fading = null;
    loading = bringUp(staged, slide);
    return loading;
  }

  async function bringUp(own: Staged, slide: PreparedSlide) {
    bringGroup(slide, 0);
    try {
      await engine.load(slide, own.occupancyId);
      own.isUp = true;
    } catch (failure) {
      refused('load', { slideId: slide.id })(failure);
    }
    // By now another slide may have the stage, or the session be over.
    if (state && isInStep(state)) await findPlace(state);
  }

  /** The slide has missed what the session was told of it until now. */
  async function findPlace(found: PlaybackPublicState) {
    engine.setVolume(found.volume, String(found.occupancyId));
    tellSong(engine.song, found, { withTaps: true });
    if (found.lapIsSlideEnd && !arriving) engine.setLoopArmed(false);
    if (found.isPlaying) followTransport(found);
    else await resync(found);
  }

  /** The session tells of a new slide a moment before it sends it. */
  function isInStep({ occupancyId }: PlaybackPublicState): boolean {
    return staged?.isUp === true && staged.occupancyId === String(occupancyId);
  }

  function followTransport(next: PlaybackPublicState) {
    if (!next.isPlaying) {
      if (playing) {
        // One that the session has landed may still run here, and would play on.
        engine.finishCrossfade();
        engine.pause();
      }
      playing = null;
    } else if (staged && staged !== playing && isInStep(next)) {
      playing = staged;
      engine.play(openingSec(staged, next)).catch(refused('play', { slideId: staged.slideId }));
    }
  }

  /** Anything but its start only for a resumed item, and for a slide that the room hears already. */
  function openingSec(slide: Staged, { startAtSec, ...next }: PlaybackPublicState): number | undefined {
    if (slide.hasOpened) return undefined;
    slide.hasOpened = true;
    return startAtSec ?? strayedFromSec(next, engine.time()) ?? undefined;
  }

  async function seek(toSec: number) {
    if (fading && !arriving) {
      const occupancyId = staged?.occupancyId;
      // The session means the slide that it has landed, not the one that may still leave here.
      engine.finishCrossfade();
      await fading;
      if (staged?.occupancyId !== occupancyId) return;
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
    staged = null;
    arriving = null;
    playing = null;
    void engine.exitGroup(0);
    engine.stop();
  }

  function followState(next: PlaybackPublicState | null) {
    state = next;
    if (!next) {
      leaveSession();
      return;
    }
    const occupancyId = String(next.occupancyId);
    // Only on an empty stage: any other waits for the slide's own push, which may be a crossfade's.
    if (!staged && next.currentSlide) void join(next.currentSlide, occupancyId, next.nextSlide);
    engine.setVolume(next.volume, occupancyId);
    tellSong(engine.song, next, { withTaps: isMirror });
    followTransport(next);
  }

  async function join(slide: PreparedSlide, occupancyId: string, nextSlide: PreparedSlide | null) {
    await load(slide, occupancyId);
    if (nextSlide && staged?.occupancyId === occupancyId) await engine.preload(nextSlide, occupancyId);
  }

  function showSlide(slide: PreparedSlide, occupancyId: string) {
    const landed = arriving;
    arriving = null;
    if (staged?.slideId === slide.id && staged.occupancyId === occupancyId) return;
    if (!landed?.hasBegun || landed.slideId !== slide.id || landed.occupancyId !== occupancyId) {
      void load(slide, occupancyId);
      return;
    }
    staged = { slideId: slide.id, occupancyId, isUp: true, hasOpened: true };
    if (playing) playing = staged;
  }

  async function crossfadeTo(slide: PreparedSlide, start: TransitionStart) {
    if (!staged) return;
    const own = { slideId: slide.id, occupancyId: start.nextOccupancyId ?? staged.occupancyId, hasBegun: false };
    arriving = own;
    // The engine starts the arriving slide only while it plays itself.
    if (!staged.isUp) await loading;
    if (arriving !== own) return;
    own.hasBegun = true;
    bringGroup(slide, Math.max(start.fadeInDuration, start.fadeOutDuration));
    if (start.countInBars && slide.song) engine.song.setCountIn({ slideId: slide.id, bars: start.countInBars });
    // A failure comes as an event, also for a crossfade that another one has held up.
    fading = engine.crossfadeTo(slide, own.occupancyId, transitionOf(start)).catch(() => undefined);
  }

  /** The slide that the session counts on isn't there: it is cut to, now or when the session sends it. */
  function crossfadeFailed(occupancyId: string) {
    if (arriving?.occupancyId === occupancyId) arriving = null;
    else if (staged?.occupancyId === occupancyId && state?.currentSlide?.id === staged.slideId) {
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
    if (start.nextSlide) void crossfadeTo(start.nextSlide, start);
  });
  on('playback:transition-cancel', () => {
    arriving = null;
    engine.cancelCrossfade();
  });
  on('playback:transition-complete', engine.finishCrossfade);
  on('playback:preload-slide', ({ slide }) => {
    if (slide) void engine.preload(slide, staged?.occupancyId ?? slide.id);
  });
  on('playback:ended', () => {
    // The last slide stays up until the session is closed, also one that still comes in here.
    playing = null;
    engine.finishCrossfade();
    engine.stop();
  });
  keep(engine.on('crossfade-error', ({ occupancyId }) => crossfadeFailed(occupancyId)));
  if (!isMirror) {
    bindReports(subscriptions, engine, api, (reported) => {
      return reported === staged?.occupancyId || reported === arriving?.occupancyId;
    });
  }

  if (options.lastState) followState(options.lastState);

  return {
    setVolume(volume) {
      if (state) state = { ...state, volume };
      engine.setVolume(volume);
    },
    async resyncFromLastState() {
      // A crossfade lands by itself, seen or not.
      if (state && isInStep(state) && !arriving) await resync(state);
    },
    dispose() {
      subscriptions.end();
      staged = null;
      arriving = null;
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
