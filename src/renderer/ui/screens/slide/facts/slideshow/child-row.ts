/*
 * Turns one slide of a slideshow into what its row in the list shows: a line of words and a
 * thumbnail. The thumbnail needs the slide alone, while the line also needs the slideshow's
 * settings, since a still shows for as long as they say.
 */
import { slidePictureUrl } from '../../../../../../shared/playlists/editor/slide-media';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { childSeconds } from '../../../../../../shared/playlists/editor/slideshow-length';
import type { SlideshowSettings } from '../../../../../../shared/slides/slideshow/healed-settings';
import type { SlideThumb } from '../../../../kit/rows/slide-row';
import { formatSecondsToTime } from '../form/trim';

/** What it is, and for how long it shows. */
export function childLine(child: SlideRow, settings: SlideshowSettings): string {
  if (child.media_type === 'video') {
    const length = formatSecondsToTime(childSeconds(child, settings));
    // An empty length is dropped before joining, so the line never ends in a loose dot.
    return ['Video · plays in full', length].filter(Boolean).join(' · ');
  }
  const kind = child.media_type === 'image' ? 'Image' : child.text_content ? 'Text' : 'Colour';
  return `${kind} · ${settings.each_seconds}s`;
}

export function childThumb(child: SlideRow): SlideThumb {
  const { media_type, text_content, background_color } = child;
  const isVideo = media_type === 'video';
  const src = slidePictureUrl(child);
  if (src) return { kind: 'poster', src, ...(isVideo && { overlayIcon: 'play' }) };
  // Reached only without a picture. Words come before the video mark, so a plain colour without
  // words falls through to 'image'.
  const icon = text_content ? 'font' : isVideo ? 'play' : 'image';
  return background_color ? { kind: 'colour', colour: background_color, icon } : { kind: 'transparent', icon };
}
