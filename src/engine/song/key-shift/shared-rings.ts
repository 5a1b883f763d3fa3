/**
 * What the audio thread and the workers share. Every frame has a number: its input lies there in one ring, and its shifted
 * counterpart in another. The numbers wrap at 2^32, so they are compared by the sign of `(a - b) | 0`.
 */
export interface SharedRings {
  /** How many frames every sound is held back, a power of two. */
  readonly hold: number;
  /** The channels that each voice shifts together. */
  readonly voices: readonly (readonly number[])[];
  readonly head: SharedArrayBuffer;
  readonly scales: SharedArrayBuffer;
  readonly input: SharedArrayBuffer;
  readonly shifted: SharedArrayBuffer;
}

/** The same memory, as either side reads and writes it. */
export interface OpenRings extends Pick<SharedRings, 'hold' | 'voices'> {
  /** The frames of a ring; a power of two. */
  readonly size: number;
  readonly mask: number;
  /** WRITTEN, START, and from SINCE, from DONE and from EARLY on one place a voice. */
  readonly head: Int32Array;
  /** The pitch scale and the formant scale of each quantum in the ring. */
  readonly scales: Float64Array;
  readonly input: readonly Float32Array[];
  readonly shifted: readonly Float32Array[];
}

export const QUANTUM = 128;

/** How many frames the workers take at once, and sleep in between. With fewer, some scales drift off their place. */
export const BLOCK = 512;

/** Up to which frame there is input. */
export const WRITTEN = 0;
/** The frame of the last fresh start. */
export const START = 1;
/** Since which frame a voice has shifted all there was, and up to which. There are at most 16. */
export const SINCE = 16;
export const DONE = 32;
/** How many frames a voice still drops of what comes out after a fresh start. */
export const EARLY = 48;

export function createRings(hold: number, channels: number): SharedRings {
  const planes = () => new SharedArrayBuffer(channels * ringSize(hold) * Float32Array.BYTES_PER_ELEMENT);
  const voices = voicesOf(channels);
  return {
    hold,
    voices,
    head: new SharedArrayBuffer((EARLY + voices.length) * Int32Array.BYTES_PER_ELEMENT),
    scales: new SharedArrayBuffer(2 * (ringSize(hold) / QUANTUM) * Float64Array.BYTES_PER_ELEMENT),
    input: planes(),
    shifted: planes(),
  };
}

export function openRings({ hold, voices, head, scales, input, shifted }: SharedRings): OpenRings {
  const size = ringSize(hold);
  const planesOf = (memory: SharedArrayBuffer) =>
    voices.flat().map((channel) => new Float32Array(memory, channel * size * Float32Array.BYTES_PER_ELEMENT, size));
  return {
    hold,
    voices,
    size,
    mask: size - 1,
    head: new Int32Array(head),
    scales: new Float64Array(scales),
    input: planesOf(input),
    shifted: planesOf(shifted),
  };
}

function ringSize(hold: number): number {
  return 4 * hold;
}

/** The band's left and right keep their stereo image by being shifted as one; all else stands alone. */
function voicesOf(channels: number): number[][] {
  return [[0, 1], ...Array.from({ length: Math.max(0, channels - 2) }, (_, index) => [index + 2])];
}
