import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { OneSlideStartAnswer } from '../../../../../shared/ipc/playback';
import type { SongEditorOpening } from '../../../../../shared/ipc/songs';
import type { ArrangementContent } from '../../../../../shared/songs/slide/song-slot';
import type { EditorPreview } from '../state/preview/editor-preview';
import type { PreviewState } from '../state/preview/song-on-stage';
import type { SongEdit, SongEditState } from '../state/song-edit';

/** One opening of the editor, as its views share it. */
export interface OpenEditor {
  readonly opening: SongEditorOpening;
  readonly song: SongEdit;
  readonly preview: EditorPreview;
  /** Plays the edit in the presenter. */
  readonly play: (edit: ArrangementContent) => Promise<OneSlideStartAnswer>;
  /** A service plays: the song is looked at, and not heard. */
  readonly isStill: boolean;
}

export const EditorContext = createContext<OpenEditor | null>(null);

export function useEditor(): OpenEditor {
  const editor = useContext(EditorContext);
  if (!editor) throw new Error('useEditor needs a SongEditor above it');
  return editor;
}

/** The selector answers a value that stands in the state. */
export const useSong = <Value>(selector: (state: SongEditState) => Value): Value =>
  useStore(useEditor().song.state, selector);

export const useEdit = <Value>(selector: (edit: ArrangementContent) => Value): Value =>
  useSong(({ edit }) => selector(edit));

export const usePreview = <Value>(selector: (state: PreviewState) => Value): Value =>
  useStore(useEditor().preview.state, selector);
