import {
  MOTION_BACKGROUND_NAME,
  newArrangementName,
  sameArrangementName,
} from '../../../shared/songs/arrangement/arrangement-name';
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import type { SongBackground } from '../../../shared/songs/look/song-background';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { naturalContent } from '../../../shared/songs/slide/natural-content';
import type { ArrangementRepository } from '../../db/songs/arrangement-repository';

/** A song's download, as an arrangement is made of it. */
export interface ArrangedSong {
  readonly song: SongPackage;
  readonly fileId: string;
  readonly mintId: () => string;
}

/** The song's default arrangement: the song as recorded, where it has none yet. */
export function ensureFirstArrangement(
  arrangements: Pick<ArrangementRepository, 'ensureFirst'>,
  song: ArrangedSong,
  name = MOTION_BACKGROUND_NAME,
  background: SongBackground | null = null,
): SavedArrangement {
  return arrangements.ensureFirst(asRecorded(song, name, background));
}

/** The song's arrangement that a version from the Store is named after; it is made where there is none. */
export function lookArrangement(
  arrangements: Pick<ArrangementRepository, 'forSong' | 'create'>,
  song: ArrangedSong,
  look: string,
  background: SongBackground | null,
): SavedArrangement {
  const saved = arrangements.forSong(song.song.id).find(({ name }) => sameArrangementName(name, look));
  return saved ?? addLookArrangement(arrangements, song, look, background);
}

/** Another arrangement for the version, numbered where the song has one of its name. */
export function addLookArrangement(
  arrangements: Pick<ArrangementRepository, 'forSong' | 'create'>,
  song: ArrangedSong,
  look: string,
  background: SongBackground | null,
): SavedArrangement {
  const taken = arrangements.forSong(song.song.id).map(({ name }) => name);
  return arrangements.create(asRecorded(song, newArrangementName(look, taken), background));
}

function asRecorded({ song, fileId, mintId }: ArrangedSong, name: string, background: SongBackground | null) {
  return { songId: song.id, fileId, name, content: { ...naturalContent(song, mintId), background } };
}
