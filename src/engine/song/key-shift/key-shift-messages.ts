import type { FromFrame } from '../../media/changes-ahead';

/** The name under which the key stage is registered on the audio thread. */
export const KEY_SHIFT_PROCESSOR = 'song-key-shift';

/** All that the stage does; told whole, so that both of its buses change on the same frame. */
export interface KeyShiftState extends FromFrame {
  /** Another one has the stage start afresh, level with its input. */
  readonly epoch: number;
  /** Until then both buses pass as they are, at once. Only another epoch ends it. */
  readonly engaged: boolean;
  readonly pitchScale: number;
  readonly formantScale: number;
}

export const AS_RECORDED: KeyShiftState = { epoch: 0, engaged: false, pitchScale: 1, formantScale: 1, fromFrame: 0 };

/** Several holds of shifted sound came too late while the band played. Told once a start or change of key. */
export interface KeyShiftShortfall {
  readonly type: 'starved';
  readonly pitchScale: number;
  /** Frames put in since the last start, and frames that the slowest worker has given back. */
  readonly fed: number;
  readonly retrieved: number;
  /** Frames still to come out of a worker before the first that is level with what went in. */
  readonly trimming: number;
}

/** How many output frames an engaged stage holds every sound back: 171 ms at 48 kHz and its multiples. */
export function keyShiftLatency(sampleRate: number): number {
  return 8192 * 2 ** Math.max(0, Math.ceil(Math.log2(sampleRate / 48_000)));
}
