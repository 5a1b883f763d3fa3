import { createStore } from 'zustand/vanilla';
import type { PlaybackPublicState } from '../../../../shared/playback/session-records';

/** The session's last state, for what comes on screen between two of its pushes: a paused service pushes nothing. */
export interface SessionState {
  readonly last: PlaybackPublicState | null;
}

export const sessionState = createStore<SessionState>(() => ({ last: null }));
