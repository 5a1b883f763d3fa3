import { isInFlight } from './file-status';

/** What its card says of a file: that the seller has replaced it, or nothing. */
export type FileBanner = 'seller' | 'none';

/** Only a file that is here can be replaced, and only while there is something in its place. */
export function resolveFileBanner({
  isDownloaded,
  needsRefresh,
  contentRemoved,
}: {
  readonly isDownloaded: boolean;
  readonly needsRefresh: boolean;
  readonly contentRemoved: boolean;
}): FileBanner {
  return isDownloaded && needsRefresh && !contentRemoved ? 'seller' : 'none';
}

/** Whether a file of a song, whose files otherwise go without words, needs a card of its own. */
export function fileHasSomethingToSay({
  banner,
  status,
  contentRemoved,
}: {
  readonly banner: FileBanner;
  readonly status: string | null | undefined;
  readonly contentRemoved: boolean;
}): boolean {
  const isUnsettled = isInFlight(status) || status === 'queued' || status === 'failed' || status === 'cancelled';
  return banner !== 'none' || isUnsettled || contentRemoved;
}
