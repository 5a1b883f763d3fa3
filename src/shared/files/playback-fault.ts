/** What this computer can't play of a file; `cut` lacks its end: it is damaged, or still being copied. */
export type PlaybackFault = 'picture' | 'sound' | 'all' | 'cut';

/** The fault that matters of a file which is only seen. */
export const unseenOf = (fault: PlaybackFault | null): PlaybackFault | null => (fault === 'sound' ? null : fault);

/** What came of a file when a window tried it. */
export interface Played {
  readonly picture: boolean;
  readonly sound: boolean;
}
