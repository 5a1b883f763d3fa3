import type { Log } from '../../shared/log';
import type { MediaFailure } from '../../shared/log/playback/engine';
import type { BedTrack, PreparedSlide } from '../../shared/playback/prepared-slide';
import type { RoutingInForce, SoundPlacement } from '../bus/channel-map';
import type { OutputBus } from '../bus/output-bus';
import type { EachFrame } from '../media/each-frame';
import type { LevelFader } from '../media/level-fader';
import type { SongControls } from '../song/song-controls';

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
  readonly eachFrame: EachFrame;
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
  /** The media reached its end; at most once a pass. A still slide never says so: the session ends it by its time. */
  ended: [];
  /** One sentence for the operator. */
  error: [message: string];
  /** Only a streamed address buffers. */
  stalled: [buffering: boolean];
  /** The natural size of the first picture. */
  firstFrame: [size: { width: number; height: number }];
}

/**
 * Plays one slide: prepared once, then started, paused and stopped, and torn down when the slide leaves. None of its
 * operations needs `this`, so a player around another one is `{ ...inner, its own operations }`: it offers the
 * abilities that the inner one has, and no others.
 */
export interface SlidePlayer extends Partial<PlayerAbilities> {
  /** Draws into the context's container; rejects when the slide can't be started. */
  prepare(slide: PreparedSlide, context: PlayerContext): Promise<void>;
  /** Asks the media to load ahead; never rejects. */
  preload(): Promise<void>;
  /** Plays from `atSec` of the media; without it, goes on from where the player rests. */
  start(atSec?: number): Promise<void>;
  pause(): void;
  resume(): void;
  /** Rejects with `NotSeekable` where there is no position to seek. */
  seek(toSec: number): Promise<void>;
  /** The elements stay until the teardown. */
  stop(): void;
  /** Lets go of all that the player made, and of every listener. */
  teardown(): void;
  time(): PlayerTime;
  on<Name extends keyof PlayerEvents>(name: Name, listener: (...args: PlayerEvents[Name]) => void): () => void;
}

/** What only some players can do; a caller looks before it asks. */
export interface PlayerAbilities {
  /** Settles once what has loaded can be drawn within a frame: large photos take long. Never rejects. */
  decoded(): Promise<void>;
  setPlacement(placement: SoundPlacement): void;
  setRouting(routing: RoutingInForce): void;
  /** Null while the slide has no sound. */
  levelFader(): LevelFader | null;
  applyLiveKeyTempo(keyOffset: number, rate: number): void;
  /** The tempo alone, in a window that nobody hears. */
  setPlaybackRate(rate: number): void;
  /** The key in which a window that nobody hears writes a song's chords. */
  setLyricKey(keyOffset: number): void;
  /** A small correction that keeps a muted mirror in step. */
  setRateTrim(factor: number): void;
  setSplitTrackVolumes(left: number, right: number): void;
  /** Whether a looping slide may begin another lap. */
  setLoopArmed(armed: boolean): void;
  /** Facts for the log line of an error. */
  describeFailure(): MediaFailure | null;
  /** A file that the slide's backdrop waited for is on disk now. */
  backdropLanded(fileId: string): void;
  /** The gain of a song's Talk pad. */
  setTalkPadLevel(level: number): void;
  readonly song: SongControls;
}

/** Plays the background that all slides of one slideshow share. */
export interface GroupLayerPlayer extends SlidePlayer {
  /** Both are the bed's; the layer fades the picture. */
  fadeIn(seconds: number): void;
  fadeOut(seconds: number, delaySec: number): void;
  /** The layer paints something. */
  readonly hasVisual: boolean;
  /** The operator's level for the bed. */
  setBedLevel(level: number): void;
  /** Takes late tracks of the group's bed; answers how many were new. */
  appendTracks(tracks: readonly BedTrack[], groupId: string | null): number;
}

/** The slide is the one that the player is then prepared with. */
export type PlayerFactory = (context: PlayerContext, slide: PreparedSlide) => SlidePlayer;
