/*
 * Reads the requests about song slides and passes them to the song slides or, for a video slide,
 * to `requestUpdate`. Requests with several values come as one untyped record, whose fields are
 * read one by one. A saved edit answers its refusals as values through `songSaveOutcome`. A change
 * from the simple controls goes through `songSimpleChange` first, so no slide is given a number
 * outside the ranges.
 */
import type { contract } from '../../../shared/ipc';
import type { Log } from '../../../shared/log';
import { arrangementContentOf } from '../../../shared/songs/slide/edited-content';
import type { SongSimpleChange } from '../../../shared/songs/slide/simple-controls';
import { KEY_OFFSET_MAX, KEY_OFFSET_MIN, TEMPO_PERCENT_MAX, TEMPO_PERCENT_MIN } from '../../../shared/timing/key-tempo';
import { numberOrNull, recordOf } from '../../../shared/values/json';
import { idOf, readId } from '../../utils/read-id';
import type { HandlersOf } from '../../utils/register';
import { saveChoiceOf, songSaveOutcome } from '../save/song-save';
import type { SongEdits } from '../slides/edit-songs';
import type { SongPlaces } from '../slides/place-songs';

export interface SongSlideChannelPorts {
  readonly songSlides: SongEdits & Pick<SongPlaces, 'addSongSlide' | 'replaceSong' | 'songReviewed'>;
  /** Asks for the song of a video slide; answers whether it was asked for. */
  readonly requestUpdate: (slideId: string) => boolean | Promise<boolean>;
  readonly log: Log;
}

/** The windows' requests about the song slides of playlists. */
export function createSongSlideHandlers({ songSlides, requestUpdate, log }: SongSlideChannelPorts) {
  // Checked by `satisfies` against a part of the contract, so the returned type keeps exactly
  // these keys and a caller can use each without testing for undefined.
  return {
    addSongSlide(raw) {
      const { playlistId, fileId, arrangementId, position } = recordOf(raw);
      // A position that is no number goes on as null instead of refusing the request.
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
      // Reading the choice and the content happens in here along with the save, so a missing name
      // or unreadable content is answered as a refusal too.
      return songSaveOutcome(log, { editor: 'slide', id }, () => {
        const to = saveChoiceOf(choice);
        // Going back to the source uses nothing of the edit, so this is decided before the content
        // is read, and unreadable content can't prevent it.
        if (to.kind === 'revertToSource') songSlides.revertToSource(id);
        else songSlides.saveSongEdit(id, arrangementContentOf(content), to);
      });
    },
  } satisfies Partial<HandlersOf<typeof contract.playlists>>;
}

/** The change as the controls could make it; what is no number moves nothing. */
export function songSimpleChange(raw: unknown): SongSimpleChange {
  // Even undefined is read as a record without fields, which gives a change that moves nothing.
  const change = recordOf(raw);
  // Between 0 and 1, a 7 becomes 1. A value that is no number gives undefined and not a limit,
  // since a limit would move the control.
  const within = (value: unknown, lowest: number, highest: number) => {
    const number = numberOrNull(value);
    return number === null ? undefined : Math.min(highest, Math.max(lowest, number));
  };
  // Adding zero turns the negative zero of -0.5 into the plain one.
  const whole = (number: number | undefined) => (number === undefined ? undefined : Math.round(number) + 0);
  // Key and tempo are clamped before they are rounded, and halves round up: 1.5 becomes 2. The
  // master's scale has a floor of 0 but no practical ceiling, so 9 stays 9.
  return {
    master: within(change.master, 0, 1),
    masterScale: within(change.masterScale, 0, Number.MAX_VALUE),
    vocalLevel: within(change.vocalLevel, 0, 1),
    keyOffset: whole(within(change.keyOffset, KEY_OFFSET_MIN, KEY_OFFSET_MAX)),
    tempoPercent: whole(within(change.tempoPercent, TEMPO_PERCENT_MIN, TEMPO_PERCENT_MAX)),
  };
}
