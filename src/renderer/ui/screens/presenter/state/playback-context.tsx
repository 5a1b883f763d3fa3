import { createContext, type ReactNode, useContext } from 'react';
import { useStore } from 'zustand';
import { type LogicalPosition, logicalPositionAt } from '../facts/running-order';
import type { PlaybackStore } from './playback-store';
import { selectComposeAsSingle } from './selectors';
import type { PlaybackState } from './state';

const PlaybackContext = createContext<PlaybackStore | null>(null);
const PendingSingleContext = createContext(false);

/** Hands the presenter's store to every view below, and whether an item was asked for that may not play yet. */
export function PlaybackProvider({
  store,
  pendingSingle = false,
  children,
}: {
  readonly store: PlaybackStore;
  readonly pendingSingle?: boolean;
  readonly children?: ReactNode;
}) {
  return (
    <PlaybackContext value={store}>
      <PendingSingleContext value={pendingSingle}>{children}</PendingSingleContext>
    </PlaybackContext>
  );
}

/** For calling its actions. */
export function usePlayback(): PlaybackStore {
  const store = useContext(PlaybackContext);
  if (!store) throw new Error('usePlayback needs a PlaybackProvider above it');
  return store;
}

/** The selector answers a plain value, or one that stands in the state: a record made anew at each call would redraw without end. */
export function usePlaybackStore<Value>(selector: (state: PlaybackState) => Value): Value {
  return useStore(usePlayback(), selector);
}

/** One item has the presenter to itself: no running order, nothing that comes next. */
export const useComposeAsSingle = (): boolean => {
  const isPending = useContext(PendingSingleContext);
  return usePlaybackStore(selectComposeAsSingle(isPending));
};

/** Where the service is in its running order. */
export function useLogicalPosition(): LogicalPosition | null {
  const slides = usePlaybackStore(({ playlist }) => playlist?.slides);
  const index = usePlaybackStore(({ snapshot }) => snapshot?.currentIndex);
  return logicalPositionAt(slides, index);
}
