import type { StoreLook } from '../../../shared/ipc/playlists';
import {
  MOTION_BACKGROUND_NAME,
  newArrangementName,
  sameArrangementName,
} from '../../../shared/songs/arrangement/arrangement-name';
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import { lookBackground } from '../../../shared/songs/look/standard-look';
import { naturalContent } from '../../../shared/songs/slide/natural-content';
import type { NewArrangement } from '../../db/songs/arrangement-repository';
import type { SongSlidePorts } from '../slides/ports';

/**
 * The arrangements that nobody edits: the song as recorded, on the background of the version that was bought. Each is null
 * for a download that holds no song to play here.
 */
export interface MadeArrangements {
  /** The song's default, which is made where it has none. */
  first(fileId: string, look?: StoreLook): SavedArrangement | null;
  /** The one that a version of the store is named after; it is made where there is none. */
  ofLook(fileId: string, look: StoreLook): SavedArrangement | null;
  /** Another for the version, numbered where the song has one of its name. */
  addLook(fileId: string, title: string, isStandard: boolean): SavedArrangement | null;
}

export type MadeArrangementPorts = Pick<SongSlidePorts, 'arrangements' | 'library' | 'settings' | 'mintId'>;

export function createMadeArrangements(ports: MadeArrangementPorts): MadeArrangements {
  const { arrangements, library, settings, mintId } = ports;

  function asRecorded(fileId: string, name: string, isStandard: boolean): NewArrangement | null {
    const song = library.landedSong(fileId)?.song;
    if (!song) return null;
    const background = lookBackground(isStandard, settings.standardColour());
    return { songId: song.id, fileId, name, content: { ...naturalContent(song, mintId), background } };
  }

  function addLook(fileId: string, title: string, isStandard: boolean): SavedArrangement | null {
    const made = asRecorded(fileId, '', isStandard);
    if (!made) return null;
    const taken = arrangements.forSong(made.songId).map(({ name }) => name);
    return arrangements.create({ ...made, name: newArrangementName(title, taken) });
  }

  const isStandardLook = ({ productId, variantId }: StoreLook) => library.isStandardLook(productId, variantId);

  return {
    first(fileId, look) {
      const name = look?.title.trim() || MOTION_BACKGROUND_NAME;
      const made = asRecorded(fileId, name, look !== undefined && isStandardLook(look));
      return made && arrangements.ensureFirst(made);
    },
    ofLook(fileId, look) {
      const song = library.landedSong(fileId)?.song;
      const saved = song && arrangements.forSong(song.id).find(({ name }) => sameArrangementName(name, look.title));
      return saved ?? addLook(fileId, look.title, isStandardLook(look));
    },
    addLook,
  };
}
