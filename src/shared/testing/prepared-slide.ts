import { blankSlide } from '../playback/blank-slide';
import type { PlayableSlide } from '../playback/prepared-slide';

/** A slide as the windows are given it: black, silent and 30 seconds long, but for what a test changes. */
export function preparedSlide(changes: Partial<PlayableSlide> = {}): PlayableSlide {
  return { ...blankSlide, id: 'slide-1', title: '', frameDuration: 30, loopBlend: 'equal-power', ...changes };
}
