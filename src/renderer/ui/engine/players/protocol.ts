import type { Log } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { RoutingInForce, SoundPlacement } from '../bus/channel-map';
import type { OutputBus } from '../bus/output-bus';

/** Who a stage draws for. */
export interface EngineHost {
  readonly role: 'controller' | 'output';
  /** A muted mirror: its elements are silent and it hosts no bed. */
  readonly muted: boolean;
  /** The licence label may appear on this stage. */
  readonly ccli: boolean;
  /** Nothing plays: video is drawn as its poster. */
  readonly staticPreview: boolean;
  /** An audio slide without a picture shows the operator what is playing. */
  readonly operatorArtwork?: boolean;
}

/** What a player is built and prepared with. */
export interface PlayerContext {
  readonly audioContext: AudioContext;
  readonly bus: OutputBus;
  /** The element the player draws into. */
  readonly container: HTMLElement;
  readonly log: Log;
  readonly host: EngineHost;
  /** Whether the stage is crossfading from one slide to another. */
  isTransitioning(): boolean;
}

export interface PlayerTime {
  /** What the time is counted by: a still slide's own clock, a media element, or a song's plan. */
  readonly kind: 'elapsed' | 'media' | 'plan';
  readonly currentSec: number;
  /** Infinity when the player has no end of its own. */
  readonly durationSec: number;
}

/** What a player says, each with its listener's arguments. */
export interface PlayerEvents {
  ended: [];
  error: [message: string];
  stalled: [buffering: boolean];
  firstFrame: [size: { width: number; height: number }];
}

/** Plays one slide: prepared once, then started, paused and stopped, and torn down when the slide leaves. */
export interface SlidePlayer extends Partial<PlayerAbilities> {
  prepare(slide: PreparedSlide, context: PlayerContext): Promise<void>;
  /** Asks the media to load ahead; never rejects. */
  preload(): Promise<void>;
  /** Plays from `atSec` of the media; without it, goes on from where the player rests. */
  start(atSec?: number): Promise<void>;
  pause(): void;
  resume(): void;
  /** Rejects with `NotSeekable` where there is no position to seek. */
  seek(toSec: number): Promise<void>;
  fadeIn(seconds: number): void;
  fadeOut(seconds: number, delaySec?: number): void;
  stop(): void;
  teardown(): void;
  time(): PlayerTime;
  on<Name extends keyof PlayerEvents>(name: Name, listener: (...args: PlayerEvents[Name]) => void): () => void;
}

export interface LevelFader {
  level(): number;
  setLevel(level: number): void;
}

/** What only some players can do; a caller looks before it asks. */
export interface PlayerAbilities {
  setPlacement(placement: SoundPlacement): void;
  setRouting(routing: RoutingInForce): void;
  /** The player's own level, where that isn't one element's volume. */
  levelFader(): LevelFader;
  applyLiveKeyTempo(keyOffset: number, rate: number): void;
  setPlaybackRate(rate: number): void;
  setLyricKey(keyOffset: number): void;
  /** A small correction that keeps a muted mirror in step. */
  setRateTrim(factor: number): void;
  setSplitTrackVolumes(left: number, right: number): void;
  /** Whether a looping slide may begin another lap. */
  setLoopArmed(armed: boolean): void;
  cancelLoopCrossfade(): void;
  isLoopCrossfading(): boolean;
  /** Facts for the log line of an error. */
  describeFailure(): Readonly<Record<string, unknown>>;
  /** A file that the slide's backdrop waited for is on disk now. */
  backdropLanded(fileId: string): void;
}

export type PlayerFactory = (context: PlayerContext) => SlidePlayer;
