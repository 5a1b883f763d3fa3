import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { SongOrder } from '../../../../../../shared/playback/song-on-air';
import type { PagedSong } from './shown-page';

type Prepared = PreparedSlide | null;

/** The song in an order of taps, or in its own; null while it can't be shown. */
export function pagedSong(slide: Prepared, order: SongOrder | null): PagedSong | null {
  const { content, download, display } = slide?.song ?? {};
  if (!content || !download || !display) return null;
  return {
    song: download.song,
    recordingEndSec: download.recordingEndSec,
    order: order ?? { items: content.arrangement.items, origins: {} },
    linesPerPage: display.linesPerPage,
  };
}

export const itemIdsOf = (slide: Prepared): readonly string[] =>
  slide?.song?.content?.arrangement.items.map(({ id }) => id) ?? [];

export interface PadFacts {
  readonly padAvailable: boolean;
  /** The key of the pad that the song lacks here. */
  readonly missingPadKey: string | null;
}

export function padOf({ song }: PreparedSlide): PadFacts {
  const padAvailable = Boolean(song?.padUrl);
  return { padAvailable, missingPadKey: padAvailable ? null : (song?.padKey ?? null) };
}
