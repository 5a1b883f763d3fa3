import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { read } from '../../../shared/songs/slide/song-slot';
import { isEmptySlot, isObject } from '../../../shared/values/json';
import type { Preparation, PrepareSlideInput } from './slide-input';
import { prepareSongSlide } from './song-slide';
import { prepareStoredSlide } from './stored-slide';

export function prepareSlideData(input: PrepareSlideInput, given: Preparation): PreparedSlide {
  const stored = prepareStoredSlide(input, given);
  const { song } = input.slide.layers;
  return isObject(song) && !isEmptySlot(song)
    ? prepareSongSlide(stored, read(song), input.slide.customTitle, given)
    : stored;
}
