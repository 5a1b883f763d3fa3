import type { PreparedSlide } from '../playback/prepared-slide';
import { fallingLevel, risingLevel } from './equal-power';

/**
 * How the two laps of a loop cross. Matching material sums to its own level at equal gain; a pad's two ends hardly
 * match, and at equal gain would dip by 3 dB midway.
 */
export type LoopBlend = PreparedSlide['loopBlend'];

/** Each a share of that lap's own level. */
export interface LoopSeamGains {
  readonly outgoing: number;
  readonly incoming: number;
}

export function loopSeamGains(blend: LoopBlend, progress: number): LoopSeamGains {
  const at = Math.min(1, Math.max(0, progress));
  return blend === 'equal-power'
    ? { outgoing: fallingLevel(at), incoming: risingLevel(at) }
    : { outgoing: 1 - at, incoming: at };
}
