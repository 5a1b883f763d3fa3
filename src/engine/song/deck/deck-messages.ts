import type { FromFrame } from '../../media/changes-ahead';
import type { Planes } from '../planes';

/** The name under which the deck is registered on the audio thread. */
export const SONG_DECK_PROCESSOR = 'song-deck';

/** What a deck is made of; `deckOptions` works out the kernel. */
export interface DeckOptions {
  /** The channels of each stem, in the order in which steps bring their planes. */
  readonly channels: readonly number[];
  readonly sourceRate: number;
  readonly outputRate: number;
  /** For reading at the recorded speed; null when a recording frame is an output frame. */
  readonly kernel: Float32Array | null;
}

/** A run is one stretch of music, begun at recording frame 0. What names another run than the playing one is dropped. */
export type DeckCommand =
  /** Its first frame sounds at this frame of the output, or at once when that has passed. */
  | { readonly type: 'start'; readonly run: number; readonly atFrame: number }
  /** One step more, as long for every output. The planes go over to the deck. */
  | {
      readonly type: 'queue';
      readonly run: number;
      readonly planes: readonly Planes[];
      /** Told back once the step has been played. */
      readonly tag?: number;
      /** Nothing follows in this run. */
      readonly last?: boolean;
    }
  | { readonly type: 'stop'; readonly run: number }
  | DeckRate
  | { readonly type: 'close' };

/** A multiple of the recorded speed, for every run. The kernel is as in the options. */
export interface DeckRate extends FromFrame {
  readonly type: 'rate';
  readonly rate: number;
  readonly kernel: Float32Array | null;
  /**
   * So many frames of the output later than it is played, the music is heard: it then comes out of the deck's second set of
   * outputs. Turned while it sounds, nothing is heard twice and nothing is left out.
   */
  readonly heldBack: number;
}

/** The frame of the output just rendered to, and the recording frames played by then. */
export interface DeckClock extends Pick<DeckRate, 'heldBack'> {
  readonly type: 'clock';
  readonly run: number;
  readonly frame: number;
  readonly played: number;
}

export type DeckReport =
  | DeckClock
  | { readonly type: 'played'; readonly run: number; readonly tag: number }
  /** Nothing was left to play at this recording frame: there is silence until more comes. Told once a run. */
  | { readonly type: 'starved'; readonly run: number; readonly at: number }
  | { readonly type: 'refused'; readonly run: number | null; readonly reason: string };
