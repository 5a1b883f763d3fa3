import type { PreviewVideo } from '../ipc/catalogue';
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
