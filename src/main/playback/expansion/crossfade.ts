import type { PreparedTransition } from '../../../shared/playback/prepared-slide';

/** Both slides fade over the same time. */
export const crossfadeOver = (fadeSec: number): PreparedTransition => ({
  type: 'crossfade',
  overlapDuration: fadeSec,
  fadeOutDuration: fadeSec,
  fadeInDuration: fadeSec,
  autoPadConfig: null,
  fadeOutDelaySec: null,
});
