/** The name under which the processor is registered on the audio thread. */
export const PITCH_PROCESSOR = 'rb-pitch-processor';

export interface PitchProcessorOptions {
  /** The Rubber Band Library, compiled. */
  readonly code: WebAssembly.Module;
  readonly semitones: number;
  readonly formantScale: number;
  /** The sound plays already, and must not break off. */
  readonly joins: boolean;
}

/** What the page tells the processor; it answers once, with a `StretcherAnswer`. */
export type PitchMessage =
  | { readonly type: 'setPitch'; readonly semitones: number }
  | { readonly type: 'setFormant'; readonly formantScale: number }
  | { readonly type: 'close' };
