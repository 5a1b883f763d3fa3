/** The frame of a background video that a song's poster shows. */
export interface StillSize {
  readonly width: number;
  readonly height: number;
}

const BOUNDS: StillSize = { width: 960, height: 540 };

/** A second in, the picture has faded up from black. */
const AT_SECONDS = 1;

/** The video's size fitted within the bounds, never enlarged; null for a video without a picture. */
export function backgroundStillSize({ width, height }: StillSize): StillSize | null {
  if (!(width > 0 && height > 0)) return null;
  const scale = Math.min(1, BOUNDS.width / width, BOUNDS.height / height);
  const fitted = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: fitted(width), height: fitted(height) };
}

/** The second of the video to take it at: a clip too short for that shows its opening frame. */
export function backgroundStillTime(lengthSec: number | null): number {
  return lengthSec !== null && lengthSec <= AT_SECONDS ? 0 : AT_SECONDS;
}
