import { fileIdFor } from '../../files/stock-files';
import { nonEmptyString } from '../../values/json';

/** What is shown behind a song's words: a stock item, a video or picture by its file, or a colour. */
export interface SongBackground {
  readonly type: string;
  readonly id: string;
}

export interface ShownBackground extends SongBackground {
  /** The download that holds it; null for a colour. */
  readonly fileId: string | null;
}

/** The part of a song package that names the song's own motion background. */
export interface SongWithBackground {
  readonly defaultBackground: { readonly motion: { readonly background: string } };
}

const STOCK = 'stock';

/** The background a stored slot chooses, also when the rest of the slot can't be read; null is the song's own. */
export function readBackground(slot: Readonly<Record<string, unknown>>): SongBackground | null {
  const { backgroundType, backgroundId } = slot;
  if (!nonEmptyString(backgroundId)) return null;
  return { type: nonEmptyString(backgroundType) ? backgroundType : STOCK, id: backgroundId };
}

/** The file a video or picture background is; a stock item's id names no file. */
export function backgroundFileId({ type, id }: SongBackground): string | null {
  return type === 'video' || type === 'image' ? id : null;
}

/** What the slide shows: its own choice, else the song's background; null when the song isn't on this computer. */
export function shownBackground(
  content: { readonly background: SongBackground | null },
  song: SongWithBackground,
): ShownBackground;
export function shownBackground(
  content: { readonly background: SongBackground | null },
  song: SongWithBackground | null,
): ShownBackground | null;
export function shownBackground(
  content: { readonly background: SongBackground | null },
  song: SongWithBackground | null,
): ShownBackground | null {
  const shown = content.background ?? (song && { type: STOCK, id: song.defaultBackground.motion.background });
  if (!shown) return null;
  const { type, id } = shown;
  return { type, id, fileId: type === STOCK ? fileIdFor(id) : backgroundFileId(shown) };
}
