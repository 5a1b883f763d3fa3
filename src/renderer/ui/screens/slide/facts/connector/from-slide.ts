/*
 * Gives the title and icon by which a connector shows the slide it leaves.
 */
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { slideDisplayTitle } from '../../../../../../shared/playlists/editor/slide-title';

/** The slide that a connector leaves. */
export function fromSlideTitle(row: SlideRow): string {
  const title = slideDisplayTitle(row);
  // A blank variant counts as none.
  const variant = row.variant_title?.trim();
  // Songs, backgrounds and slides with a custom title go without the variant.
  const isNamedBySelf = row.slide_type === 'song' || row.slide_type === 'background' || row.custom_title?.trim();
  return variant && !isNamedBySelf ? `${title} — ${variant}` : title;
}

export function fromSlideIcon({ slide_type, media_type }: Pick<SlideRow, 'slide_type' | 'media_type'>): string {
  // Asked before the media type, so a background is always a paintbrush.
  if (slide_type === 'background') return 'paintbrush';
  if (media_type === 'audio') return 'music';
  return media_type === 'image' ? 'image' : 'film';
}
