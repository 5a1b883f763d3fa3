import { choiceOf } from '../values/choice';

/** Which mixes of a song this computer downloads: the Simple mix alone ("light"), or the Full mix too. */
const SONG_DOWNLOADS = ['light', 'full'] as const;
export type SongDownloads = (typeof SONG_DOWNLOADS)[number];

/** Null until one is chosen, which plays as "light". */
export const readSongDownloads = choiceOf(SONG_DOWNLOADS, null);

export interface FullMixAsk {
  readonly songDownloads: SongDownloads | null;
  readonly hasFullMix: boolean;
  /** Where the stems are. */
  readonly fullMix: 'here' | 'downloading' | 'notHere';
  /** The status of their file, null without one. */
  readonly stemsStatus: string | null;
}

/** Whether a song's Full mix is fetched without a press: one that the operator cancelled comes only when they ask. */
export const fullExtrasWanted = ({ songDownloads, hasFullMix, fullMix, stemsStatus }: FullMixAsk): boolean =>
  songDownloads === 'full' && hasFullMix && fullMix === 'notHere' && stemsStatus !== 'cancelled';
