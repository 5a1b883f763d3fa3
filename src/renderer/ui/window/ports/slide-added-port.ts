import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { attempt } from '../../../../shared/values/attempt';
import { createSlot } from '../tools/slot';

/** Tells the playlists' screen, while there is one, that a slide has come to a playlist from elsewhere. */
export interface SlideAddedPort {
  notify(playlistId: string): void;
  register(listener: (playlistId: string) => void): Unsubscribe;
}

export function createSlideAddedPort(): SlideAddedPort {
  const listener = createSlot<(playlistId: string) => void>();
  return {
    // The slide is there, whatever becomes of the news.
    notify: (playlistId) => attempt(() => listener.value?.(playlistId), undefined),
    register: listener.fill,
  };
}

export const slideAddedPort = createSlideAddedPort();
