import type { contract } from '../../../shared/ipc';
import type { SongEditorOpening, SongSaveChoice } from '../../../shared/ipc/songs';
import type { Log } from '../../../shared/log';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { arrangementContentOf } from '../../../shared/songs/slide/edited-content';
import type { SongSimpleChange } from '../../../shared/songs/slide/simple-controls';
import type { ArrangementContent } from '../../../shared/songs/slide/song-slot';
import { KEY_OFFSET_MAX, KEY_OFFSET_MIN, TEMPO_PERCENT_MAX, TEMPO_PERCENT_MIN } from '../../../shared/timing/key-tempo';
import { numberOrNull, recordOf } from '../../../shared/values/json';
import { idOf, readId } from '../../utils/read-id';
import type { HandlersOf } from '../../utils/register';
import { saveChoiceOf, songSaveOutcome } from '../save/song-save';

/** What the windows do with song slides. Each answers the slide as it is stored then, or fails with a code. */
export interface SongSlides {
  /** Without an arrangement, the song's default. */
  addSongSlide(
    playlistId: string,
    fileId: string,
    arrangementId: string | null,
    position: number | null,
  ): LegacySlideRow;
  replaceSong(slideId: string, fileId: string, arrangementId: string | null): LegacySlideRow;
  songReviewed(slideId: string): void;
  useUpdatedArrangement(slideId: string): LegacySlideRow;
  revertToSource(slideId: string): LegacySlideRow;
  changeSong(slideId: string, change: SongSimpleChange): LegacySlideRow;
  editorOpening(slideId: string): SongEditorOpening;
  saveSongEdit(slideId: string, content: ArrangementContent, choice: SongSaveChoice): LegacySlideRow;
}

export interface SongSlideChannelPorts {
  readonly songSlides: SongSlides;
  /** Asks for the song of a video slide; answers whether it was asked for. */
  readonly requestUpdate: (slideId: string) => boolean | Promise<boolean>;
  readonly log: Log;
}

/** The windows' requests about the song slides of playlists. */
export function createSongSlideHandlers({ songSlides, requestUpdate, log }: SongSlideChannelPorts) {
  return {
    addSongSlide(raw) {
      const { playlistId, fileId, arrangementId, position } = recordOf(raw);
      return songSlides.addSongSlide(idOf(playlistId), idOf(fileId), readId(arrangementId), numberOrNull(position));
    },
    replaceSong(raw) {
      const { slideId, fileId, arrangementId } = recordOf(raw);
      return songSlides.replaceSong(idOf(slideId), idOf(fileId), readId(arrangementId));
    },
    useUpdatedArrangement: (slideId) => songSlides.useUpdatedArrangement(idOf(slideId)),
    revertSongToSource: (slideId) => songSlides.revertToSource(idOf(slideId)),
    songReviewed: (slideId) => songSlides.songReviewed(idOf(slideId)),
    updateToSong: (slideId) => requestUpdate(idOf(slideId)),
    changeSong(raw) {
      const { slideId, change } = recordOf(raw);
      return songSlides.changeSong(idOf(slideId), songSimpleChange(change));
    },
    songEditorOpening: (slideId) => songSlides.editorOpening(idOf(slideId)),
    saveSongEdit(raw) {
      const { slideId, content, choice } = recordOf(raw);
      const id = idOf(slideId);
      return songSaveOutcome(log, { editor: 'slide', id }, () => {
        const to = saveChoiceOf(choice);
        if (to.kind === 'revertToSource') songSlides.revertToSource(id);
        else songSlides.saveSongEdit(id, arrangementContentOf(content), to);
      });
    },
  } satisfies Partial<HandlersOf<typeof contract.playlists>>;
}

/** The change as the controls could make it; what is no number moves nothing. */
export function songSimpleChange(raw: unknown): SongSimpleChange {
  const change = recordOf(raw);
  const within = (value: unknown, lowest: number, highest: number) => {
    const number = numberOrNull(value);
    return number === null ? undefined : Math.min(highest, Math.max(lowest, number));
  };
  // Adding zero turns the negative zero of -0.5 into the plain one.
  const whole = (number: number | undefined) => (number === undefined ? undefined : Math.round(number) + 0);
  return {
    master: within(change.master, 0, 1),
    masterScale: within(change.masterScale, 0, Number.MAX_VALUE),
    vocalLevel: within(change.vocalLevel, 0, 1),
    keyOffset: whole(within(change.keyOffset, KEY_OFFSET_MIN, KEY_OFFSET_MAX)),
    tempoPercent: whole(within(change.tempoPercent, TEMPO_PERCENT_MIN, TEMPO_PERCENT_MAX)),
  };
}
