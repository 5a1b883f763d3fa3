import type { StoreLook } from '../../../shared/ipc/playlists';
import type { SlideDocument } from '../../../shared/slides/document';
import { naturalContent } from '../../../shared/songs/slide/natural-content';
import { read } from '../../../shared/songs/slide/song-slot';
import { isObject, recordOf } from '../../../shared/values/json';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { MadeArrangements } from '../arrangements/made-arrangements';
import type { SongSlidePorts } from './ports';
import { songDocument } from './song-document';
import type { StoredSongs } from './stored-songs';

/**
 * The document of a slide whose song is still on its way. Only the package tells what there is to play: until it is here,
 * the song goes by its download, and the slide remembers the version that it was added from.
 */
export function songToCome(fileId: string, look: StoreLook | null): SlideDocument {
  const content = naturalContent({ sections: [] }, () => '');
  const nothingFollowed = { sourceId: null, sourceRevision: null, sourceName: null, basedOn: null };
  const document = songDocument({ songId: fileId, fileId, ...content, ...nothingFollowed });
  return look ? { ...document, song: { ...recordOf(document.song), look } } : document;
}

/** Gives slides the song that they wait for, once its package is here. */
export interface ArrivedSongs {
  /** Those of one download, or all. */
  takeArrivedSongs(packageFileId: string | null): void;
  /** Those of a playlist, stored before its song was here or on another computer; answers how many. */
  takeArrivedSongsOf(playlistId: string): number;
}

export function createArrivedSongs(
  { playlists, library, transact }: Pick<SongSlidePorts, 'playlists' | 'library' | 'transact'>,
  { rewriteSong, takeArrangement }: StoredSongs,
  made: Pick<MadeArrangements, 'ofLook'>,
): ArrivedSongs {
  /** False for a slide whose song it is already, or that goes on waiting. */
  function takeSong({ id, layers }: SlideRecord): boolean {
    const song = read(layers.song);
    const fileId = song?.fileId ?? '';
    if (song?.songId !== fileId || !library.landedSong(fileId)) return false;
    const { look } = recordOf(layers.song);
    const arrangement = isLook(look) ? made.ofLook(fileId, look) : null;
    return rewriteSong(id, () => takeArrangement(fileId, arrangement?.id ?? null)).isChanged;
  }

  return {
    takeArrivedSongs(packageFileId) {
      const arrived = (packageFileId === null ? playlists.getSongIds() : [packageFileId]).filter(library.landedSong);
      transact(() => {
        for (const fileId of arrived) playlists.getSongSlides(fileId).forEach(takeSong);
      });
    },
    takeArrivedSongsOf: (playlistId) => transact(() => playlists.getSongsToCome(playlistId).filter(takeSong).length),
  };
}

const isLook = (look: unknown): look is StoreLook => isObject(look) && typeof look.title === 'string';
