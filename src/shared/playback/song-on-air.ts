import type { LyricDisplayChoice } from '../songs/lyrics/lyric-choices';
import type { SlotChannels } from '../songs/slide/song-slot';

/** Which of a song's mixes are whole on this computer. */
export interface SongMixes {
  readonly hasSimple: boolean;
  readonly hasFull: boolean;
}

/** The order that a song engine plays. */
export interface SongOrder {
  readonly items: readonly StripItem[];
  /** Each copy that a strip tap added, to the slide's own item that it copies. */
  readonly origins: Readonly<Record<string, string>>;
}

export interface StripItem {
  readonly id: string;
  readonly sectionId: string;
  readonly padAfter?: boolean;
}

/** One play's live controls over the slide's own; it holds only what differs from them. */
export interface SongLive {
  readonly groups: Readonly<Record<string, SongLiveChannel>>;
  /** Absent while no stem differs. */
  readonly stems?: Readonly<Record<string, SongLiveChannel>>;
  readonly master?: number;
  readonly fullMixer?: boolean;
  readonly lyrics: LyricDisplayChoice;
}

export interface SongLiveChannel {
  readonly level?: number;
  readonly muted?: boolean;
  readonly soloed?: boolean;
}

/** A whole mix as a starting mix gives it; a channel that it leaves out plays as recorded. */
export interface SongLiveMix {
  readonly groups: SlotChannels;
  readonly stems: SlotChannels;
  readonly master: number;
}

/** The pad of the playing song, as the engine that sounds it has it. */
export interface SongPadState {
  readonly afterItemId: string | null;
  readonly holding: boolean;
  readonly asked: boolean;
  /** The pad chip stands for the engine's pad. */
  readonly next: boolean;
  readonly played: readonly string[];
  /** The lead back from a pad into the song, in seconds of the song's plan. */
  readonly returning: { readonly fromSec: number; readonly toSec: number } | null;
}

/** What a Save can no longer change of the song playing. */
export interface SongLiveLock {
  readonly fixedItemIds: readonly string[];
  readonly playingItemId: string | null;
  readonly holdingPad: boolean;
  readonly nextFixed: boolean;
}

export type SongMix = 'simple' | 'full';

/** The mix heard, and the other one when the song's next Play opens it. */
export interface SongMixHeard {
  readonly heard: SongMix;
  readonly onPlay: SongMix | null;
}
