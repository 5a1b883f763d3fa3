/*
 * Reads what the windows send about songs into ids, text and content, and passes it to the list,
 * the repository, the made arrangements or the editor. Creating and saving run inside
 * `songSaveOutcome`, which answers a refusal as a value. Failures of the other services pass on to
 * the caller, except for the stems of `downloadAgain`, which are only logged.
 */
import type { contract } from '../../../shared/ipc';
import type { SongArrangements } from '../../../shared/ipc/songs';
import { type Log, reasonOf } from '../../../shared/log';
import { arrangementContentOf } from '../../../shared/songs/slide/edited-content';
import { recordOf } from '../../../shared/values/json';
import type { ArrangementRepository } from '../../db/songs/arrangement-repository';
import { idOf } from '../../utils/read-id';
import type { HandlersOf } from '../../utils/register';
import type { MadeArrangements } from '../arrangements/made-arrangements';
import type { ArrangementEditor } from '../editor/arrangement-editor';
import { saveChoiceOf, songSaveOutcome } from '../save/song-save';

export interface SongChannelPorts {
  readonly arrangements: Pick<ArrangementRepository, 'hasOwn' | 'rename' | 'delete'>;
  readonly listArrangements: (fileId: string) => SongArrangements | null;
  readonly made: Pick<MadeArrangements, 'addLook'>;
  readonly editor: ArrangementEditor;
  /** Fetches the stems that this computer's settings want of a song, where they aren't here. */
  readonly fetchWantedStems: (packageFileId: string) => Promise<unknown>;
  readonly log: Log;
}

/**
 * What is no string becomes empty text, so a malformed name meets the same checks as an empty one.
 */
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** The windows' requests about the songs on this computer and their saved arrangements. */
export function createSongHandlers(ports: SongChannelPorts): HandlersOf<typeof contract.songs> {
  const { arrangements, listArrangements, made, editor, fetchWantedStems, log } = ports;

  // Catches its own failure because its caller doesn't await it; a rejection would otherwise go
  // unhandled.
  async function fetchStems(fileId: string): Promise<void> {
    try {
      await fetchWantedStems(fileId);
    } catch (failure) {
      log.warn('songs.download-again.stems-failed', { fileId, reason: reasonOf(failure) });
    }
  }

  return {
    arrangements: (fileId) => listArrangements(idOf(fileId)),
    hasOwnArrangements: arrangements.hasOwn,
    // Answers the name that was stored, which can differ from the one sent: 'live' beside an
    // existing 'Live' becomes 'live 2'. Null means that the download holds no song to play, and
    // then no stems are fetched.
    downloadAgain(fileId, look, standard) {
      const added = made.addLook(idOf(fileId), textOf(look), standard === true);
      // The arrangement is there, whatever becomes of the stems.
      if (added) void fetchStems(idOf(fileId));
      return added?.name ?? null;
    },
    // `void` drops the renamed arrangement, so the window gets no value back.
    renameArrangement: (id, name) => void arrangements.rename(idOf(id), textOf(name)),
    duplicateArrangement: (id, name) => editor.duplicate(idOf(id), textOf(name)).id,
    deleteArrangement: (id) => arrangements.delete(idOf(id)),
    editorOpening: (id) => editor.opening(idOf(id)),
    newArrangementOpening: (songId) => editor.newOpening(idOf(songId)),
    createArrangement(raw) {
      const { songId, fileId, content, name } = recordOf(raw);
      const id = idOf(songId);
      // The content is read inside the callback, so that unreadable content ends as a refusal
      // instead of an error thrown at the window.
      return songSaveOutcome(log, { editor: 'newArrangement', id }, () =>
        editor.create({
          songId: id,
          fileId: idOf(fileId),
          content: arrangementContentOf(content),
          name: textOf(name),
        }),
      );
    },
    saveEdit(raw) {
      const { arrangementId, content, choice, onAir } = recordOf(raw);
      const id = idOf(arrangementId);
      // Only a real `true` counts as on air; anything else saves without handing the result to a
      // playing song.
      return songSaveOutcome(log, { editor: 'arrangement', id }, () =>
        editor.save(id, arrangementContentOf(content), saveChoiceOf(choice), onAir === true),
      );
    },
    // Not wrapped like the saves: the editor logs a failure and throws it again, so it reaches the
    // caller.
    setFullMixer(raw) {
      const { arrangementId, on } = recordOf(raw);
      editor.setFullMixer(idOf(arrangementId), on === true);
    },
  };
}
