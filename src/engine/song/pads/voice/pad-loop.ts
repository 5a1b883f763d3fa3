import { fallingLevel, risingLevel } from '../../../../shared/timing/equal-power';
import { loopFadePlan, SEAM_MARGIN_SEC } from '../../../media/loop-plan';

/** How a pad file repeats without a seam to be heard, in its frames. */
export interface PadLoop {
  /** Where the repeated part begins and ends. */
  readonly start: number;
  readonly end: number;
  /** The last of these frames before the end lead back into the file's top. */
  readonly fade: number;
}

/** As Pad at End crosses its laps. */
const SEAM_FADE_SEC = 5;

/** A file too short to be crossed repeats from end to end. */
export function padLoop(frames: number, sampleRate: number): PadLoop {
  const fadeSec = loopFadePlan(frames / sampleRate, SEAM_FADE_SEC);
  if (fadeSec === 0) return { start: 0, end: frames, fade: 0 };
  const fade = Math.trunc(fadeSec * sampleRate);
  let end = frames - Math.trunc(SEAM_MARGIN_SEC * sampleRate);
  // The audio graph is told the place in seconds, and must find the same frame again.
  while ((end / sampleRate) * sampleRate !== end) end -= 1;
  return { start: fade, end, fade };
}

/**
 * Crosses the end of a lap with the file's top, in place: what is played after the loop's end is then its start, for that
 * is where the top has got to.
 */
export function blendSeam(plane: Float32Array, { end, fade }: PadLoop): void {
  for (let frame = 0; frame < fade; frame += 1) {
    const at = end - fade + frame;
    const progress = frame / fade;
    plane[at] = (plane[at] ?? 0) * fallingLevel(progress) + (plane[frame] ?? 0) * risingLevel(progress);
  }
}
