/** What this computer can't play of a file; `cut` lacks its end: it is damaged, or still being copied. */
export type PlaybackFault = 'picture' | 'sound' | 'all' | 'cut';

/** What came of a file when a window tried it. */
export interface Played {
  readonly picture: boolean;
  readonly sound: boolean;
}
