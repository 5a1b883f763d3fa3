import type { LegacyCells } from '../../../shared/slides/legacy/columns';
import { nonEmptyString, textOrNull } from '../../../shared/values/json';
import type { PlaylistsGround } from '../ports';
import { NO_COLOUR } from './media-settings';

/** The colour, picture or video that a slide shows, which can go behind a sound. */
export type OwnVisual =
  | { readonly kind: 'color'; readonly color: string }
  | { readonly kind: 'image' | 'video'; readonly file_id: string; readonly fit: unknown };

/** Null for a slide that shows nothing of its own. */
export function ownVisualOf(columns: LegacyCells, files: Pick<PlaylistsGround['files'], 'getById'>): OwnVisual | null {
  const { slide_type, background_color, file_id, image_fit } = columns;
  if (slide_type === 'background') return { kind: 'color', color: textOrNull(background_color) ?? NO_COLOUR };
  if (!nonEmptyString(file_id)) return null;
  const kind = files.getById(file_id)?.mediaType;
  return kind === 'image' || kind === 'video' ? { kind, file_id, fit: image_fit || 'contain' } : null;
}
