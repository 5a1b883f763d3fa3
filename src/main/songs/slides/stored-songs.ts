import type { LegacySlideRow, SongSlideView } from '../../../shared/playlists/playlist-rows';
import { arrangementSlideContent } from '../../../shared/songs/slide/followed-arrangement';
import { read, type SongSlideContent, write } from '../../../shared/songs/slide/song-slot';
import { carryOver } from '../../../shared/values/carry-over';
import { recordOf } from '../../../shared/values/json';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { createMadeArrangements } from '../arrangements/made-arrangements';
import { rowSongView, type SongViewLookups, withSongViews } from '../views/with-song-views';
import { SongSlideError, type SongSlidePorts } from './ports';

/** The songs that slides hold: how they are read, taken from an arrangement, and written. */
export interface StoredSongs {
  withViews(rows: readonly LegacySlideRow[]): readonly LegacySlideRow[];
  /** Answers for one read the songs of slides, by slide; null for one that holds none. */
  openViews(): (slideId: string) => SongSlideView | null;
  /** The slide as the windows read it. */
  rowOf(slide: SlideRecord): LegacySlideRow;
  /**
   * What a slide plays of a download: the arrangement asked for, or the song's default where that is none of its own.
   * Called inside the transaction that stores it.
   */
  takeArrangement(fileId: string, arrangementId: string | null): SongSlideContent;
  /** Puts what `next` makes of a slide's song in its place; null leaves the slide as it is. */
  rewriteSong(slideId: string, next: (content: SongSlideContent) => SongSlideContent | null): RewrittenSong;
}

export interface RewrittenSong {
  readonly slide: SlideRecord;
  readonly isChanged: boolean;
}

export function createStoredSongs(ports: SongSlidePorts): StoredSongs {
  const { playlists, library, arrangements, transact, projectSlide } = ports;
  const made = createMadeArrangements(ports);
  const lookups = (): SongViewLookups => ({ ...library, songFor: ports.openSongs(), arrangement: arrangements.get });
  const withViews = (rows: readonly LegacySlideRow[]) => withSongViews(rows, lookups());

  return {
    withViews,
    openViews() {
      const given = lookups();
      return (slideId) => {
        const slide = playlists.getSlide(slideId);
        const content = slide && read(slide.layers.song);
        return content && rowSongView({ song_reset_at: slide.songResetAt }, content, given);
      };
    },
    rowOf(slide) {
      const row = projectSlide(slide);
      return withViews([row])[0] ?? row;
    },
    takeArrangement(fileId, arrangementId) {
      const landed = library.landedSong(fileId);
      const asked = arrangementId === null ? null : arrangements.get(arrangementId);
      // The arrangements of a song stay while its download comes anew.
      const isOfSong = landed ? asked?.songId === landed.song.id : library.isComing(fileId);
      const taken = asked && isOfSong ? asked : made.first(fileId);
      if (!taken) throw new SongSlideError('not-downloaded');
      ports.markFileUsed(fileId);
      return { ...arrangementSlideContent(arrangements.markUsed(taken.id)), fileId };
    },
    rewriteSong: (slideId, next) =>
      transact(() => {
        const before = playlists.getSlide(slideId);
        const content = before && read(before.layers.song);
        if (!content) throw new SongSlideError('not-a-song-slide');
        const changed = next(content);
        if (!changed) return { slide: before, isChanged: false };
        const isSameSong = changed.songId === content.songId;
        // What a later version says of the same song stays.
        const song = isSameSong
          ? carryOver(write(content), write(changed), recordOf(before.layers.song))
          : write(changed);
        const slide = playlists.patchSlideLayers(slideId, { song });
        if (!slide) throw new SongSlideError('not-a-song-slide');
        ports.reportSlidesChanged({ kind: 'slide-rewritten', before, after: slide });
        return { slide, isChanged: true };
      }),
  };
}
