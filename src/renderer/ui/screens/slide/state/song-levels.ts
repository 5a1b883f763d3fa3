/*
 * Keeps a song slide's two levels, key offset and tempo as typed fields. Stored values are read
 * from the row's song, and typed ones go out through songs.change, cut down to the members that
 * differ.
 */
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { changedMembers } from '../../../../../shared/values/changed-members';
import type { PlaylistsStore } from '../../playlists/editor';
import type { SongDoors } from './song-doors';
import { createTypedFields, type TypedFields } from './typed-fields';

/** What a song slide's simple controls move. */
export interface SongLevels {
  /** This and the next from 0 to 1. */
  readonly master: number;
  readonly vocalLevel: number;
  readonly keyOffset: number;
  readonly tempoPercent: number;
}

const AS_RECORDED: SongLevels = { master: 1, vocalLevel: 1, keyOffset: 0, tempoPercent: 0 };

const storedLevels = ({ song }: SlideRow): SongLevels => {
  const { master, vocalLevel, keyOffset, tempoPercent } = song ?? AS_RECORDED;
  return { master, vocalLevel, keyOffset, tempoPercent };
};

export const createSongLevels = (
  playlists: PlaylistsStore,
  songs: Pick<SongDoors, 'change'>,
): TypedFields<SongLevels> =>
  createTypedFields({
    playlists,
    storedForm: storedLevels,
    async write(row, shown, known) {
      const change = changedMembers(shown, known);
      // With nothing changed the row is answered at once: a master moved from 1 to 0.5 and back
      // before its turn costs no call. A falsy answer from songs.change becomes null, which brings
      // the stored levels back on screen.
      return Object.keys(change).length === 0 || (await songs.change(row.id, change)) ? row : null;
    },
  });
