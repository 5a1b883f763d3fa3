/** A click or a spoken word at a moment of the plan; negative in the count before a song. */
export interface CueEvent {
  readonly planSec: number;
  readonly sound: CueSound;
}

export type CueSound = { readonly click: ClickTone } | { readonly word: string };

export type ClickTone = 'high' | 'low';

/** The application's own sounds, each mono and at the rate at which the song's recording is read. */
export interface CueSounds {
  readonly sampleRate: number;
  /** Without samples when it couldn't be read. */
  readonly clickHigh: Float32Array;
  readonly clickLow: Float32Array;
  /** Only the words that could be read. */
  readonly words: ReadonlyMap<string, Float32Array>;
}
