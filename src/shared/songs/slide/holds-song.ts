import type { SlideDocument } from '../../slides/document';
import { slideIsSong } from '../../version/feature-versions';
import { read } from './song-slot';

/** Whether a slide's document is a song's, also of an earlier or a later version that can't be read here. */
export function isSongSlide(doc: SlideDocument): boolean {
  return slideIsSong({ layers: doc });
}

/** Whether a slide's document holds a song that this version reads. */
export function holdsSong(doc: SlideDocument): boolean {
  return read(doc.song) !== null;
}
