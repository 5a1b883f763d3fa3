import { type ComponentType, createContext, useContext } from 'react';
import type { SongLiveLock } from '../../../../shared/playback/song-on-air';

/** What other screens open over the presenter while the service goes on. */
export interface OverPresenter {
  readonly SongEditor?: ComponentType<SongEditorOnAir>;
}

/** The Song Editor on the song that plays. */
export interface SongEditorOnAir {
  /** A song slide of the playlist; null for a saved arrangement that plays on its own. */
  readonly slideId: string | null;
  readonly arrangementId: string | null;
  /** What a save can no longer change; null once the song has left the air. */
  readonly lock: SongLiveLock | null;
  readonly inService: boolean;
  readonly onClose: () => void;
}

const OverPresenterContext = createContext<OverPresenter>({});

export const OverPresenterProvider = OverPresenterContext;
export const useOverPresenter = (): OverPresenter => useContext(OverPresenterContext);
