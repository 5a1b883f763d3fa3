import type { DownloadedFile } from '../../files/file-row';
import { shownMediaName } from '../../files/names/media-title';
import { editorColourName } from '../../slides/look/colour-presets';
import type { ShownBackground } from '../../slides/look/song-background';
import type { Wording } from '../../words/wording';

/** What kind of background a song plays over, as a glyph and a word. */
export function backgroundKind(background: ShownBackground | null): { readonly icon: string; readonly text: string } {
  if (background?.type === 'color') return { icon: 'palette', text: 'Colour' };
  return background?.type === 'image' ? { icon: 'image', text: 'Image' } : { icon: 'film', text: 'Motion' };
}

/** The background's name: a colour's, or that of the operator's own file. The store's backgrounds have none here. */
export function backgroundName(
  background: ShownBackground | null,
  file: Pick<DownloadedFile, 'custom_title' | 'filename'> | null,
): Wording | null {
  if (background?.type === 'color') return { copy: editorColourName(background.id) };
  if (background?.type !== 'image' && background?.type !== 'video') return null;
  const filename = file?.filename?.trim().replace(MEDIA_EXTENSION, '') ?? null;
  const name = shownMediaName(file?.custom_title ?? null, filename);
  return name === null ? null : { name };
}

const MEDIA_EXTENSION = /\.(mp4|mov|m4v|jpe?g|png|heic|webp)$/i;
