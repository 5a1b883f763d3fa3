/** The taps that read a recording between its frames, for one speed of reading. It holds the last table given to it. */
export interface VarispeedKernel {
  use(table: Float32Array): void;
  /**
   * The weights of the 24 frames around a place that lies `fraction` of a frame past a whole one, from 11 before that
   * frame to 12 after it. Always the same array, good until the next call.
   */
  at(fraction: number): Float32Array;
}

/** How far the taps reach ahead of the read position; behind it they reach one less. */
export const KERNEL_HALF = 12;
export const KERNEL_TAPS = 2 * KERNEL_HALF;

/** The places between two frames for which taps are worked out. */
const PHASES = 512;
const KAISER_BETA = 8;
/** How much of the band is kept; the rest is for the filter to fall. */
const PASSBAND = 0.92;

export function createVarispeedKernel(): VarispeedKernel {
  const taps = new Float32Array(KERNEL_TAPS);
  let table: Float32Array = new Float32Array(0);

  return {
    use(next) {
      table = next;
    },
    at(fraction) {
      const place = fraction * PHASES;
      const phase = Math.floor(place);
      const blend = place - phase;
      const row = phase * KERNEL_TAPS;
      for (let tap = 0; tap < KERNEL_TAPS; tap += 1) {
        const level = table[row + tap] ?? 0;
        taps[tap] = level + ((table[row + KERNEL_TAPS + tap] ?? 0) - level) * blend;
      }
      return taps;
    },
  };
}

/**
 * The taps for reading `ratio` recording frames per output frame, a row for each phase and one more to blend the last
 * with. For the page to make: the audio thread has no time for it.
 */
export function kernelTable(ratio: number): Float32Array {
  // Read faster than one to one, the recording's highest tones lie beyond what the output can carry.
  const cutoff = PASSBAND * Math.min(1, 1 / ratio);
  const table = new Float32Array((PHASES + 1) * KERNEL_TAPS);
  const row = new Float64Array(KERNEL_TAPS);
  for (let phase = 0; phase <= PHASES; phase += 1) {
    let sum = 0;
    for (let tap = 0; tap < KERNEL_TAPS; tap += 1) {
      const distance = tap - (KERNEL_HALF - 1) - phase / PHASES;
      const level = cutoff * sinc(cutoff * distance) * kaiser(distance / KERNEL_HALF);
      row[tap] = level;
      sum += level;
    }
    // A steady signal then passes unchanged wherever it is read.
    for (let tap = 0; tap < KERNEL_TAPS; tap += 1) table[phase * KERNEL_TAPS + tap] = (row[tap] ?? 0) / sum;
  }
  return table;
}

function sinc(x: number): number {
  return x === 0 ? 1 : Math.sin(Math.PI * x) / (Math.PI * x);
}

function kaiser(x: number): number {
  return Math.abs(x) >= 1 ? 0 : besselI0(KAISER_BETA * Math.sqrt(1 - x * x)) / besselI0(KAISER_BETA);
}

/** The modified Bessel function of order 0, by its power series. */
function besselI0(x: number): number {
  let sum = 1;
  let term = 1;
  for (let k = 1; k <= 31 && term >= 1e-12 * sum; k += 1) {
    term *= (x / (2 * k)) ** 2;
    sum += term;
  }
  return sum;
}
