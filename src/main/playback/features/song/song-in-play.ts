import type { PreparedSlide, PreparedSong } from '../../../../shared/playback/prepared-slide';
import type { SongSlideContent } from '../../../../shared/songs/slide/song-slot';
import type { SessionForFeatures, SessionInView } from '../../session/ports/features';
import type { SongOnAirRecord } from '../../session/state/live-session';

/** The song on air, with what this play has made of it. */
export interface SongInPlay {
  readonly live: SessionInView;
  readonly slide: PreparedSlide;
  readonly song: PreparedSong;
  readonly content: SongSlideContent;
  readonly record: SongOnAirRecord;
}

/** Null while no song is on air, or one that doesn't read. */
export function songInPlay(session: SessionForFeatures): SongInPlay | null {
  const live = session.live();
  const slide = live?.slides[live.currentIndex];
  const content = slide?.song?.content;
  return live && slide?.song && content ? { live, slide, song: slide.song, content, record: live.song } : null;
}

/** Changes what this play has made of the song; the record before stays as it was told. */
export function changeRecord(session: SessionForFeatures, changes: Partial<SongOnAirRecord>): void {
  const live = session.live();
  if (live) session.changeSong({ ...live.song, ...changes });
}
