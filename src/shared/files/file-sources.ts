import type { SlideAvailability } from '../playlists/playlist-rows';

/** Where a missing file comes from: the store and its library, the operator's account, or their own search. */
export type FileSource = 'store' | 'account' | 'search';

/** What is known of such a file. */
export interface LackingFile {
  readonly status: SlideAvailability;
  /** It is the operator's own, and was sent to their account. */
  readonly cloudBacked: boolean;
  /** My Media lists it, and can't open it. */
  readonly refindable: boolean;
}

/** The one to try first is at the front; none brings back what was withdrawn or deleted for good. */
export function sourcesOf({ status, cloudBacked, refindable }: LackingFile): readonly FileSource[] {
  if (status === 'missing') return ['store'];
  // The account may have it again, once another device has saved the playlist anew.
  if (status !== 'missing_local' && status !== 'media_expired') return [];
  return [...(refindable ? (['search'] as const) : []), ...(cloudBacked ? (['account'] as const) : [])];
}

export const canBeDownloaded = (file: LackingFile): boolean => sourcesOf(file).some((source) => source !== 'search');
