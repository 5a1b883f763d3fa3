/*
 * Turns one slide of a slideshow into what its row shows: a title, a line with its kind and time,
 * and a thumbnail. The three functions work from the slide alone, the line also from the
 * slideshow's settings, and each tries its sources in a fixed order down to a fallback. A title
 * comes as `name` when the words are the slide's own, and as `copy` when they are fixed wording.
 */
import type { Wording } from '../../../../../shared/customer-copy/wording';
import { toFileUrl } from '../../../../../shared/files/file-url';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { childSeconds } from '../../../../../shared/playlists/editor/slideshow-length';
import type { SlideshowSettings } from '../../../../../shared/slides/slideshow/healed-settings';
import type { SlideThumb } from '../../../kit/rows/slide-row';
import { formatSecondsToTime } from '../form/trim';

const MOST_LETTERS = 80;

/** A slide of a slideshow by its words, else by its name. */
export function childTitle({ text_content, custom_title, slide_type, product_title, file_title }: SlideRow): Wording {
  const words = text_content?.replaceAll(/\s+/g, ' ').trim();
  // 80 letters stay whole; 81 become the first 79 and an ellipsis, which is 80 again.
  if (words) return { name: words.length > MOST_LETTERS ? `${words.slice(0, MOST_LETTERS - 1)}…` : words };
  if (custom_title) return { name: custom_title };
  if (slide_type === 'background') return { copy: 'Colour slide' };
  const name = product_title ?? file_title;
  return name ? { name } : { copy: 'Untitled' };
}

/** What it is, and for how long it shows. */
export function childLine(child: SlideRow, settings: SlideshowSettings): string {
  if (child.media_type === 'video') {
    const length = formatSecondsToTime(childSeconds(child, settings));
    // The filter drops an empty length, so no separator is left hanging.
    return ['Video · plays in full', length].filter(Boolean).join(' · ');
  }
  const kind = child.media_type === 'image' ? 'Image' : child.text_content ? 'Text' : 'Colour';
  return `${kind} · ${settings.each_seconds}s`;
}

export function childThumb({ preview_image_path, media_type, text_content, background_color }: SlideRow): SlideThumb {
  const isVideo = media_type === 'video';
  const src = toFileUrl(preview_image_path);
  // A preview image wins over the background colour.
  if (src) return { kind: 'poster', src, ...(isVideo && { overlayIcon: 'play' }) };
  const icon = text_content ? 'font' : isVideo ? 'play' : 'image';
  return background_color ? { kind: 'colour', colour: background_color, icon } : { kind: 'transparent', icon };
}
