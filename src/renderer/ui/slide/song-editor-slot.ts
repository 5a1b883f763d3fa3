import type { ComponentType } from 'react';
import type { SongLiveLock } from '../../../shared/playback/song-on-air';

/** The Song Editor on the song of a slide. */
export interface SlideSongEditor {
  readonly slideId: string;
  /** What was asked for: the song's order and mix, or how its words are shown. */
  readonly page: 'arrangement' | 'display';
  /** What a save can no longer change; null while the song isn't on air. */
  readonly lock: SongLiveLock | null;
  readonly inService: boolean;
  readonly onClose: () => void;
}

/** The one place that names it. Until it does, a song's panel has no way there. */
export const songEditorSlot: { readonly Editor?: ComponentType<SlideSongEditor> } = {};
