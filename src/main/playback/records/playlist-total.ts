import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { PlaybackPlaylistInfo } from '../../../shared/playback/session-records';
import { resolve } from '../../../shared/timing/slide-timing';
import { timingInputOf } from '../../../shared/timing/timing-input';

/** The length of a held file in seconds; null while nobody knows it. */
export type ProbedLengthOf = (fileId: string | null) => number | null;

/** How long the queue runs; indeterminate as soon as one slide waits for the operator or loops without an end. */
export function playlistTotal(
  slides: readonly PreparedSlide[],
  probedLengthOf: ProbedLengthOf,
): PlaybackPlaylistInfo['total'] {
  let seconds = 0;
  let indeterminate = false;
  for (const slide of slides) {
    const step = resolve(timingInputOf(slide, probedLengthOf(slide.fileId)), 'playlistTotalStep');
    seconds += step.seconds;
    indeterminate ||= step.indeterminate;
  }
  return { seconds, indeterminate };
}
