/*
 * Finds who asks for a song's Full mix, putting saved arrangements and playlist slides to the same
 * `fullMixAsked` test. Nothing is cached, so each call reflects what is stored then.
 */
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import { fullMixAsked } from '../../../shared/songs/mix/full-mixer';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { read } from '../../../shared/songs/slide/song-slot';
import type { WantedMixPorts } from './ports';

/** Who plays a song's Full mix by their own choice, whatever this computer downloads. */
export interface MixAskers {
  arrangementsOf(song: SongPackage): readonly SavedArrangement[];
  /** Whether any arrangement does, or any playlist. */
  has(song: SongPackage): boolean;
}

export function createMixAskers({
  arrangements,
  playlists,
}: Pick<WantedMixPorts, 'arrangements' | 'playlists'>): MixAskers {
  const arrangementsOf = (song: SongPackage) =>
    arrangements.forSong(song.id).filter(({ content }) => fullMixAsked(content.arrangement, song));
  return {
    arrangementsOf,
    has(song) {
      if (arrangementsOf(song).length > 0) return true;
      // Reached when no saved arrangement asks. A slide keeps its own arrangement, so it can ask
      // by itself; one without readable song content counts as not asking.
      return playlists.getSongSlides(song.id).some(({ layers }) => {
        const content = read(layers.song);
        return content !== null && fullMixAsked(content.arrangement, song);
      });
    },
  };
}
