import { choiceOf } from '../values/choice';

/** Which mixes of a song this computer downloads: the Simple mix alone ("light"), or the Full mix too. */
export const SONG_DOWNLOADS = ['light', 'full'] as const;
export type SongDownloads = (typeof SONG_DOWNLOADS)[number];

/** Null until one is chosen, which plays as "light". */
export const readSongDownloads = choiceOf(SONG_DOWNLOADS, null);
