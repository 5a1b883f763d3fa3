import { readPadSettings } from '../../../pads/pad-label';
import { type ImageFit, resolveImageFit } from '../../../slides/look/appearance';
import { type TextOverlay, textOverlayOf } from '../../../slides/look/text-overlay';
import { choiceOf } from '../../../values/choice';
import { recordOf, textOrNull } from '../../../values/json';
import type { LegacyTransitionRow } from '../../playlist-rows';

/** What the room sees while an automatic pad plays: a colour, a picture or a film, words, or some of these. */
export interface PadPreview {
  readonly fill: string | null;
  readonly file: { readonly id: string; readonly kind: 'image' | 'video'; readonly fit: ImageFit } | null;
  readonly text: TextOverlay | null;
}

/** Null for a pad that shows nothing of its own, and for every other connector. */
export function autoPadPreview(transition: LegacyTransitionRow | null): PadPreview | null {
  if (transition?.type !== 'auto_pad') return null;
  const settings = readPadSettings(transition.auto_pad_config);
  if (!settings) return null;
  const text = textOverlayOf(settings);
  const background = recordOf(settings.background);
  const kind = readFileKind(background.type);
  const fill = background.type === 'color' ? textOrNull(background.color) : null;
  const id = textOrNull(background.file_id);
  const file = kind && id ? { id, kind, fit: resolveImageFit(background.image_fit, 'cover') } : null;
  return fill || file || text ? { fill, file, text } : null;
}

const readFileKind = choiceOf(['image', 'video'], null);
