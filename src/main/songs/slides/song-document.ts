import { DOCUMENT_VERSION, type SlideDocument } from '../../../shared/slides/document';
import { normalise } from '../../../shared/slides/normalise';
import { type SongSlideContent, write } from '../../../shared/songs/slide/song-slot';
import type { CarriedSettings } from '../../../shared/songs/upgrade/carried-settings';
import { recordOf } from '../../../shared/values/json';

/** The document of a slide that plays a song and nothing else, left as the slide was that played its video. */
export function songDocument(
  content: SongSlideContent,
  { holdUntilAdvanced, loopMedia }: Partial<CarriedSettings> = {},
): SlideDocument {
  const doc = normalise({ v: DOCUMENT_VERSION, song: write(content) });
  if (holdUntilAdvanced) {
    const timing = { policy: 'hold', seconds: null, decided_by: null, rate: 1, authored: false };
    return normalise({ ...doc, timing });
  }
  return loopMedia ? normalise({ ...doc, timing: { ...recordOf(doc.timing), policy: 'loop' } }) : doc;
}
