import { songPackKindOf } from '../files/song-packs';
import type { PreviewVideo, StoreFile } from '../ipc/catalogue';
import { recordOf, textOrNull } from '../values/json';

/** The clips by which an item shows itself, from its list of media. */
export function previewVideosFromWire(media: unknown): PreviewVideo[] {
  if (!Array.isArray(media)) return [];
  return media.map(recordOf).flatMap(({ type, endpoint, thumbnail_url }) => {
    const address = textOrNull(endpoint);
    return type === 'video' && address !== null ? [{ endpoint: address, posterUrl: textOrNull(thumbnail_url) }] : [];
  });
}

/** The picture of its first clip. */
export const clipPosterOf = (media: unknown): string | null => previewVideosFromWire(media)[0]?.posterUrl ?? null;

/** The picture that a held file keeps; null for none. Only a song's package has its item's in place of an own. */
export function keptPosterUrl({ filename, preview }: StoreFile, clipPoster: string | null): string | null {
  const { images } = recordOf(preview);
  const first = Array.isArray(images) ? images[0] : null;
  const own = textOrNull(first) ?? textOrNull(recordOf(first).url);
  return own ?? (songPackKindOf(filename) === 'standard' ? clipPoster : null);
}
