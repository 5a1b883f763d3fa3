import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import {
  BACKGROUND_NONE,
  type BackgroundValue,
  colourBackground,
  DEFAULT_FILL_COLOUR,
  normaliseHex,
} from '../../../../../shared/slides/look/background-value';
import type { BackdropCells } from './form/slide-form';

/** What is seen behind a sound. A colour stands where a file's id would. */
export function soundBackdrop(cells: BackdropCells): BackgroundValue {
  const { audio_background_type: type, audio_background_id: id, audio_background_image_fit: fit } = cells;
  if (type === 'image') return { kind: 'image', fileId: id, fit, colour: null };
  if (type === 'video') return { kind: 'video', fileId: id, fit: null, colour: null };
  return type === 'color' ? colourBackground(id) : BACKGROUND_NONE;
}

/** A colour slide's own fill; only within a slideshow may it have none. */
export function slideFill({ background_color: stored }: BackdropCells, inSlideshow: boolean): BackgroundValue {
  const fill = colourBackground(normaliseHex(stored) ?? DEFAULT_FILL_COLOUR);
  return inSlideshow && !stored ? BACKGROUND_NONE : fill;
}

/** The same in the columns of such a slide. */
export function backdropCells(value: BackgroundValue, { slide_type }: Pick<SlideRow, 'slide_type'>): BackdropCells {
  const { kind, colour, fileId, fit } = value;
  const plain = { audio_background_image_fit: fit ?? 'cover', background_color: null } as const;
  if (slide_type === 'background') {
    const fill = kind === 'colour' ? colour : null;
    return { ...plain, audio_background_type: null, audio_background_id: null, background_color: fill };
  }
  if (kind === 'none') return { ...plain, audio_background_type: null, audio_background_id: null };
  return {
    ...plain,
    audio_background_type: kind === 'colour' ? 'color' : kind,
    audio_background_id: kind === 'colour' ? colour : fileId,
  };
}

/** A sound that is led by what is seen: its card shows that first. */
export const isVisualFirst = (
  { media_type }: Pick<SlideRow, 'media_type'>,
  { audio_background_type: type, audio_background_id: id }: BackdropCells,
): boolean => media_type === 'audio' && Boolean(type && id);

/** The file behind a slide; null for a colour and for none. */
export const backdropFileId = ({
  audio_background_type: type,
  audio_background_id: id,
}: BackdropCells): string | null => (type === 'image' || type === 'video' ? id : null);
