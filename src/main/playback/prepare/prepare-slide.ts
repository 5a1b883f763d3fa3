/*
 * Prepares each slide as a stored one first, then lays the song over it if the song slot holds
 * anything. A slot that doesn't read goes on with null content, so its slide remains a song.
 */
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { read } from '../../../shared/songs/slide/song-slot';
import { isEmptySlot, isObject } from '../../../shared/values/json';
import { prepareSongSlide } from './songs/song-slide';
import type { Preparation, PrepareSlideInput } from './stored/slide-input';
import { prepareStoredSlide } from './stored/stored-slide';

export function prepareSlideData(input: PrepareSlideInput, given: Preparation): PreparedSlide {
  const stored = prepareStoredSlide(input, given);
  const { song } = input.slide.layers;
  return isObject(song) && !isEmptySlot(song)
    ? prepareSongSlide(stored, read(song), input.slide.customTitle, given)
    : stored;
}
