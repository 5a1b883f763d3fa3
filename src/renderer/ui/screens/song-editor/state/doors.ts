import type { OneSlideStartAnswer, SongEditSource } from '../../../../../shared/ipc/playback';
import type { SongEditorOpening, SongSaveChoice, SongSaveOutcome } from '../../../../../shared/ipc/songs';
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { ArrangementContent } from '../../../../../shared/songs/slide/song-slot';
import type { EditedSong } from '../../../window/ports/song-editor-port';
import type { ShellApi } from '../../../window/shell-api';

/** A song that has been opened for editing, and all that the editor asks of the main process about it. */
export interface OpenedSong {
  readonly opening: SongEditorOpening;
  /** The edit as a slide to look at and hear; null when it can't be had. */
  preview(edit: ArrangementContent): Promise<PreparedSlide | null>;
  /** Plays the edit in the presenter, in the place of whatever plays: the caller has asked. */
  play(edit: ArrangementContent): Promise<OneSlideStartAnswer>;
  /** Never fails: a Save whose answer is lost has stored nothing known. */
  save(edit: ArrangementContent, choice: SongSaveChoice): Promise<SongSaveOutcome>;
}

type Api = Pick<ShellApi, 'playlists' | 'songs' | 'playback'>;
type Asked = readonly [
  from: SongEditSource,
  preview: (edit: ArrangementContent) => Promise<PreparedSlide | null>,
  save: (edit: ArrangementContent, choice: SongSaveChoice) => Promise<SongSaveOutcome>,
];

const NOT_STORED: SongSaveOutcome = { kind: 'refused', reason: 'notStored' };

/** Null when the song can't be edited. `onAir`: a saved arrangement plays on its own, and the room hears its Save. */
export async function openSong(api: Api, song: EditedSong, onAir: boolean): Promise<OpenedSong | null> {
  const opening = await openingOf(api, song).catch(() => null);
  if (!opening) return null;
  const [from, preview, save] = asked(api, song, opening.packageFileId, onAir);
  return {
    opening,
    preview: (edit) => preview(edit).catch(() => null),
    play: (content) => api.playback.startSongEdit({ from, content, confirmed: true }),
    save: (edit, choice) => save(edit, choice).catch(() => NOT_STORED),
  };
}

function openingOf({ playlists, songs }: Api, song: EditedSong): Promise<SongEditorOpening> {
  switch (song.kind) {
    case 'slide':
      return playlists.songEditorOpening(song.slideId);
    case 'edit':
      return songs.editorOpening(song.arrangementId);
    case 'create':
      return songs.newArrangementOpening(song.songId);
  }
}

function asked({ playlists, songs, playback }: Api, song: EditedSong, fileId: string, onAir: boolean): Asked {
  switch (song.kind) {
    case 'slide': {
      const { slideId } = song;
      return [
        { slideId },
        (edit) => playback.getSongPreview(slideId, edit),
        (content, choice) => playlists.saveSongEdit({ slideId, content, choice }),
      ];
    }
    case 'edit': {
      const { arrangementId } = song;
      return [
        { arrangementId },
        (edit) => playback.getArrangementPreview(arrangementId, edit),
        (content, choice) => songs.saveEdit({ arrangementId, content, choice, onAir }),
      ];
    }
    case 'create': {
      const { songId } = song;
      return [
        { songId, fileId },
        (edit) => playback.getNewArrangementPreview(songId, fileId, edit),
        async (content, choice) =>
          choice.kind === 'saveAsNew'
            ? songs.createArrangement({ songId, fileId, content, name: choice.name })
            : NOT_STORED,
      ];
    }
  }
}
