import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { StripSource } from '../../../../../shared/songs/strip/drawn/song-strip';

/** What a slide's strip is drawn from; null unless its song is on this computer. */
export function stripSourceOf(slide: Pick<PreparedSlide, 'song'> | null): StripSource | null {
  const { content, download, padUrl } = slide?.song ?? {};
  if (!content || !download) return null;
  const { song, recordingEndSec } = download;
  return { song, recordingEndSec, items: content.arrangement.items, padAvailable: Boolean(padUrl) };
}
