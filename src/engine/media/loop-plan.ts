/** What a lap still has to play once its seam's crossfade has run. */
export const SEAM_MARGIN_SEC = 0.5;

/** By so much a lap's fade-in may end late. */
const FADE_SLACK_SEC = 0.1;

/** The second of the media at which the crossfade into the next lap begins. */
export function seamThreshold(endSec: number, fadeSec: number, marginSec = SEAM_MARGIN_SEC): number {
  return Math.max(0, endSec - fadeSec - marginSec);
}

/**
 * How long one lap of a loop crosses with the next; 0 joins them in a cut. A lap too short to be faded in before it must
 * fade out again isn't crossed at all.
 */
export function loopFadePlan(lapSec: number, configuredFadeSec: number): number {
  if (!Number.isFinite(configuredFadeSec) || configuredFadeSec <= 0) return 0;
  return configuredFadeSec >= loopFadeLimit(lapSec) ? 0 : configuredFadeSec;
}

/** A lap of this length crosses with the next in less than so many seconds, or not at all. */
export const loopFadeLimit = (lapSec: number): number => (lapSec - SEAM_MARGIN_SEC - FADE_SLACK_SEC) / 2;
