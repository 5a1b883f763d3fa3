import type { SongEditorOpening, SongSaveChoice } from '../../../shared/ipc/songs';
import type { LegacySlideRow, NamedArrangement } from '../../../shared/playlists/playlist-rows';
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import { following, isStale, playlistOnly } from '../../../shared/songs/slide/followed-arrangement';
import { type SongSimpleChange, withSimpleChange } from '../../../shared/songs/slide/simple-controls';
import { type ArrangementContent, read, type SongSlideContent } from '../../../shared/songs/slide/song-slot';
import { editorOpeningOf } from '../editor/editor-opening';
import { SongSlideError, type SongSlidePorts } from './ports';
import type { StoredSongs } from './stored-songs';

/** What the operator changes of a song on a playlist. Each answers the slide as it is stored then. */
export interface SongEdits {
  /** Takes the followed arrangement as it has been saved since. */
  useUpdatedArrangement(slideId: string): LegacySlideRow;
  /** Drops the playlist's own changes for the arrangement that they were made to. */
  revertToSource(slideId: string): LegacySlideRow;
  changeSong(slideId: string, change: SongSimpleChange): LegacySlideRow;
  editorOpening(slideId: string): SongEditorOpening;
  saveSongEdit(slideId: string, edited: ArrangementContent, choice: SongEditChoice): LegacySlideRow;
}

/** Where an edit goes. A revert keeps none. */
export type SongEditChoice = Exclude<SongSaveChoice, { readonly kind: 'revertToSource' }>;

export function createSongEdits(ports: SongSlidePorts, songs: StoredSongs): SongEdits {
  const { playlists, arrangements, onAir, afterCommit, settings } = ports;
  const { rowOf, rewriteSong } = songs;
  const saved = (arrangementId: string | null) => (arrangementId === null ? null : arrangements.get(arrangementId));

  /** The order that the room hears can't be changed under it. */
  function refuseOnAir(slideId: string): void {
    if (onAir.isOnAir(slideId)) throw new SongSlideError('on-air');
  }

  /** The slide's song after a save, and the saved arrangement that it goes into written with it. */
  function savedSong(
    content: SongSlideContent,
    edited: ArrangementContent,
    choice: SongEditChoice,
  ): SongSlideContent | null {
    if (choice.kind === 'thisPlaylist') return playlistOnly(content, { ...content, ...edited });
    const source = saved(content.sourceId ?? content.basedOn);
    if (choice.kind === 'saveAsNew') {
      const { songId, fileId } = content;
      const made = { songId, fileId, name: choice.name, content: edited, basedOn: source?.id ?? null };
      return following(content, arrangements.create(made));
    }
    if (!source) throw new SongSlideError('arrangement-not-found');
    return following(content, arrangements.update(source.id, edited));
  }

  return {
    useUpdatedArrangement(slideId) {
      refuseOnAir(slideId);
      const { slide } = rewriteSong(slideId, (content) => {
        const source = saved(content.sourceId);
        return source && isStale(content, source.revision) ? following(content, source) : null;
      });
      return rowOf(slide);
    },
    revertToSource(slideId) {
      refuseOnAir(slideId);
      const { slide } = rewriteSong(slideId, (content) => {
        const source = content.sourceId === null ? saved(content.basedOn) : null;
        if (!source) throw new SongSlideError('arrangement-not-found');
        return following(content, source);
      });
      return rowOf(slide);
    },
    changeSong(slideId, change) {
      const isOnAir = onAir.isOnAir(slideId);
      const changesKeyOrTempo = change.keyOffset !== undefined || change.tempoPercent !== undefined;
      // The Song Editor holds the key and the tempo that the room hears.
      if (changesKeyOrTempo && onAir.inService(slideId)) throw new SongSlideError('on-air');
      const { slide, isChanged } = rewriteSong(slideId, (content) =>
        playlistOnly(content, withSimpleChange(content, change)),
      );
      // This play keeps its live mix, and the slide plays the change from its next.
      if (isChanged) afterCommit(() => onAir.saved(slideId, { heard: !isOnAir }));
      return rowOf(slide);
    },
    editorOpening(slideId) {
      const content = read(playlists.getSlide(slideId)?.layers.song);
      if (!content) throw new SongSlideError('not-a-song-slide');
      const held = ports.openSongs()(content);
      if (!held) throw new SongSlideError('not-downloaded');
      const { arrangement, background, keyOffset, tempoPercent, capoFret, lyrics, sourceId, basedOn } = content;
      return editorOpeningOf(held, settings, {
        id: slideId,
        target: {
          kind: 'slide',
          slideId,
          follows: named(saved(sourceId)),
          cameFrom: sourceId === null ? named(saved(basedOn)) : null,
        },
        content: { arrangement, background, keyOffset, tempoPercent, capoFret, lyrics },
      });
    },
    saveSongEdit(slideId, edited, choice) {
      // The song plays on in the key and tempo that the room hears.
      const inService = onAir.inService(slideId);
      const { slide } = rewriteSong(slideId, (content) => {
        const { keyOffset, tempoPercent } = inService ? content : edited;
        return savedSong(content, { ...edited, keyOffset, tempoPercent }, choice);
      });
      // An edit that changes nothing stored still ends what was changed for this play alone.
      afterCommit(() => onAir.saved(slideId, { heard: true }));
      return rowOf(slide);
    },
  };
}

function named(arrangement: SavedArrangement | null): NamedArrangement | null {
  return arrangement && { id: arrangement.id, name: arrangement.name };
}
