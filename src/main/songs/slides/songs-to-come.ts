import type { StoreLook } from '../../../shared/ipc/playlists';
import type { SlideDocument } from '../../../shared/slides/document';
import { naturalContent } from '../../../shared/songs/slide/natural-content';
import { read } from '../../../shared/songs/slide/song-slot';
import { isObject, recordOf } from '../../../shared/values/json';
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

/** Gives slides the song that they wait for: those of one download, or all whose song is here by now. */
export type TakeArrivedSongs = (packageFileId: string | null) => void;

export function createArrivedSongs(
  { playlists, library, transact }: Pick<SongSlidePorts, 'playlists' | 'library' | 'transact'>,
  { rewriteSong, takeArrangement }: StoredSongs,
  made: Pick<MadeArrangements, 'ofLook'>,
): TakeArrivedSongs {
  return (packageFileId) => {
    // A slide that waits for its song names the download in its place.
    const arrived = (packageFileId === null ? playlists.getSongIds() : [packageFileId]).filter(library.landedSong);
    transact(() => {
      for (const fileId of arrived) {
        for (const { id, layers } of playlists.getSongSlides(fileId)) {
          if (read(layers.song)?.fileId !== fileId) continue;
          const { look } = recordOf(layers.song);
          const arrangement = isLook(look) ? made.ofLook(fileId, look) : null;
          rewriteSong(id, () => takeArrangement(fileId, arrangement?.id ?? null));
        }
      }
    });
  };
}

const isLook = (look: unknown): look is StoreLook => isObject(look) && typeof look.title === 'string';
