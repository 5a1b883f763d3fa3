import type { SongPadState } from '../playback/song-on-air';

/** A song without a Talk pad ahead. */
export const noPad: SongPadState = {
  afterItemId: null,
  holding: false,
  asked: false,
  next: false,
  played: [],
  returning: null,
};
