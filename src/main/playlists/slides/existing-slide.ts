import { PLAYBACK_REFUSAL_COPY } from '../../../shared/customer-copy/playlists';
import { SLIDE_GONE } from '../../../shared/ipc/playlists';
import type { SlideReads, SlideRecord } from '../../db/slides/slide-reads';

/** The slide as it is stored now; fails when there is none. */
export function existingSlide({ getSlide }: Pick<SlideReads, 'getSlide'>, slideId: string): SlideRecord {
  const slide = getSlide(slideId);
  if (!slide) throw Object.assign(new Error(PLAYBACK_REFUSAL_COPY.slideGone), { code: SLIDE_GONE });
  return slide;
}
