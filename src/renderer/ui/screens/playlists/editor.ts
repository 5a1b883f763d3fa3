import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { PlaylistsStore } from './state/playlists-store';
import type { PlaylistsState } from './state/state';

export { type InsertPlace, type InsertTarget, insertTarget } from './facts/insert-place';
export type { CloudList, CloudState } from './state/cloud/cloud-state';
export { tellNotSaved } from './state/pending-edits';
export type * from './state/picker-request';
export type { PlaylistsStore } from './state/playlists-store';
export type * from './state/state';
export { isGathering, isLive } from './state/state';

/** The playlists' screen hands its store to every view in it, the side panel of another screen included. */
export const PlaylistsContext = createContext<PlaylistsStore | null>(null);

/** For its actions: they never change, the data beside them does. */
export function usePlaylistsStore(): PlaylistsStore {
  const store = useContext(PlaylistsContext);
  if (!store) throw new Error('usePlaylists needs the playlists’ screen above it');
  return store;
}

/** The selector answers a value that stands in the state: one made anew at each call would redraw without end. */
export const usePlaylists = <Value>(selector: (state: PlaylistsState) => Value): Value =>
  useStore(usePlaylistsStore(), selector);
