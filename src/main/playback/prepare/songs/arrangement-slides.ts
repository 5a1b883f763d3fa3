import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { SavedArrangement } from '../../../../shared/songs/arrangement/saved-arrangement';
import { arrangementSlideContent } from '../../../../shared/songs/slide/followed-arrangement';
import type { ArrangementContent } from '../../../../shared/songs/slide/song-slot';
import { newArrangementSlideId, standaloneSongSlideId } from '../../../../shared/songs/slide/unstored-slide-ids';
import type { PlaylistLoader } from '../playlist-loader';

/** Arrangements played without a playlist, each under an id that no stored slide has. */
export interface ArrangementSlides {
  /** With an edit that isn't saved, the arrangement as the edit would make it. */
  prepareArrangement(arrangementId: string, edited: ArrangementContent | null): PreparedSlide | null;
  /** An arrangement that isn't saved at all. */
  prepareNewArrangement(songId: string, fileId: string, content: ArrangementContent): PreparedSlide | null;
}

export interface ArrangementSlidePorts {
  readonly getArrangement: (arrangementId: string) => SavedArrangement | null;
  readonly prepareStandaloneSong: PlaylistLoader['prepareStandaloneSong'];
}

export function createArrangementSlides({
  getArrangement,
  prepareStandaloneSong,
}: ArrangementSlidePorts): ArrangementSlides {
  return {
    prepareArrangement(arrangementId, edited) {
      const saved = getArrangement(arrangementId);
      if (!saved) return null;
      return prepareStandaloneSong(
        { ...arrangementSlideContent(saved), ...edited },
        standaloneSongSlideId(arrangementId),
      );
    },
    prepareNewArrangement: (songId, fileId, content) =>
      prepareStandaloneSong({ ...content, songId, fileId }, newArrangementSlideId(songId)),
  };
}
