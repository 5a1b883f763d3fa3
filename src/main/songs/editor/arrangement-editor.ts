import type { SongEditorOpening, SongSaveChoice } from '../../../shared/ipc/songs';
import { reasonOf } from '../../../shared/log';
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import { naturalContent } from '../../../shared/songs/slide/natural-content';
import type { ArrangementContent } from '../../../shared/songs/slide/song-slot';
import { newArrangementSlideId, standaloneSongSlideId } from '../../../shared/songs/slide/unstored-slide-ids';
import { SongSlideError, type SongSlidePorts } from '../slides/ports';
import type { HeldSong } from '../views/song-view';
import { editorOpeningOf } from './editor-opening';

/**
 * Saved arrangements edited by themselves. No slide changes with them: each has its own copy, and says that a newer one is
 * here. Refuses with a `SongSlideError`, or as the arrangements do.
 */
export interface ArrangementEditor {
  opening(arrangementId: string): SongEditorOpening;
  /** The song as recorded, for another arrangement of it. */
  newOpening(songId: string): SongEditorOpening;
  create(arrangement: NewEdit): SavedArrangement;
  save(arrangementId: string, content: ArrangementContent, choice: SongSaveChoice, isOnAir: boolean): SavedArrangement;
  /** Keeps the levels for when it is turned on again. */
  setFullMixer(arrangementId: string, on: boolean): void;
  duplicate(arrangementId: string, name: string): SavedArrangement;
}

export interface NewEdit {
  readonly songId: string;
  readonly fileId: string;
  readonly content: ArrangementContent;
  readonly name: string;
}

export interface ArrangementEditorPorts
  extends Pick<SongSlidePorts, 'arrangements' | 'openSongs' | 'settings' | 'mintId' | 'log'> {
  /** An arrangement was saved from `editedId`: a song that plays it on its own takes it at once. */
  readonly savedOnAir: (editedId: string, saved: SavedArrangement) => void;
  /** A song that plays the arrangement on its own opens this mix with its next Play. */
  readonly fullMixerSetOnAir: (arrangementId: string, on: boolean) => void;
}

export function createArrangementEditor(ports: ArrangementEditorPorts): ArrangementEditor {
  const { arrangements, openSongs, settings, mintId, savedOnAir, fullMixerSetOnAir, log } = ports;

  function existing(arrangementId: string): SavedArrangement {
    const saved = arrangements.get(arrangementId);
    if (!saved) throw new SongSlideError('arrangement-not-found');
    return saved;
  }

  function heldSong(of: Pick<SavedArrangement, 'songId' | 'fileId'>): HeldSong {
    const held = openSongs()(of);
    if (!held) throw new SongSlideError('not-downloaded');
    return held;
  }

  function store(edited: SavedArrangement, content: ArrangementContent, choice: SongSaveChoice): SavedArrangement {
    if (choice.kind === 'updateSource') return arrangements.update(edited.id, content);
    if (choice.kind !== 'saveAsNew') throw new SongSlideError('not-a-song-slide');
    const { songId, fileId, id: basedOn } = edited;
    return arrangements.create({ songId, fileId, name: choice.name, content, basedOn });
  }

  return {
    opening(arrangementId) {
      const saved = existing(arrangementId);
      const { id, name, content } = saved;
      const target = { kind: 'arrangement', arrangement: { id, name } } as const;
      return editorOpeningOf(heldSong(saved), settings, { id: standaloneSongSlideId(id), target, content });
    },
    newOpening(songId) {
      const [first, ...others] = arrangements.forSong(songId);
      if (!first) throw new SongSlideError('arrangement-not-found');
      // The oldest names the download that the song came with.
      const held = heldSong(
        others.reduce((oldest, next) => (next.createdAt < oldest.createdAt ? next : oldest), first),
      );
      return editorOpeningOf(held, settings, {
        id: newArrangementSlideId(songId),
        target: { kind: 'newArrangement' },
        content: naturalContent(held.song, mintId),
      });
    },
    create({ songId, fileId: openedOn, content, name }) {
      // Its seller may have replaced that download since: the arrangement names the one that plays the song here.
      const { fileId } = heldSong({ songId, fileId: openedOn });
      return arrangements.create({ songId, fileId, name, content });
    },
    save(arrangementId, content, choice, isOnAir) {
      const saved = store(existing(arrangementId), content, choice);
      if (isOnAir) savedOnAir(arrangementId, saved);
      return saved;
    },
    setFullMixer(arrangementId, on) {
      try {
        const { content } = existing(arrangementId);
        const arrangement = { ...content.arrangement, fullMixer: on };
        arrangements.update(arrangementId, { ...content, arrangement });
        fullMixerSetOnAir(arrangementId, on);
      } catch (failure) {
        log.warn('songs.full-mixer.not-set', { arrangementId, reason: reasonOf(failure) });
        throw failure;
      }
    },
    duplicate(arrangementId, name) {
      const source = existing(arrangementId);
      return store(source, source.content, { kind: 'saveAsNew', name });
    },
  };
}
