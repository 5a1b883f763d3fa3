/*
 * Merges a held song, the caller's `id`, `target` and `content`, and three settings into the one
 * object that the editor starts from. The settings are read at the moment of the call.
 */
import type { SongEditorOpening } from '../../../shared/ipc/songs';
import type { SongSettings } from '../slides/ports';
import type { HeldSong } from '../views/song-view';

/** What the Song Editor opens on, whichever it edits. */
export function editorOpeningOf(
  { song, recordingEndSec, fileId, mixes }: HeldSong,
  settings: SongSettings,
  edited: Pick<SongEditorOpening, 'id' | 'target' | 'content'>,
): SongEditorOpening {
  return {
    ...edited,
    song,
    recordingEndSec,
    packageFileId: fileId,
    mixes,
    lyricDefaults: settings.lyricDisplay(),
    songDownloads: settings.songDownloads(),
    standardColour: settings.standardColour(),
  };
}
