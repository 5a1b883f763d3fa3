import { isInFlight } from '../../../../../../shared/files/file-status';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { hasNoNameYet } from '../../../../../../shared/playlists/editor/slide-title';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { isOwedStatus } from '../../../../window/downloads/queue/queue-state';
import { byFile } from '../../../../window/downloads/queue/selectors';
import { usePlaylists } from '../../editor';

/** What keeps a slide from playing, as its card says it. */
export function useSlideIssue(row: SlideRow) {
  const issue = usePlaylists(({ issues }) => issues.find(({ slideId }) => slideId === row.id) ?? null);
  return useIsLoading(row) ? null : issue;
}

/** Nobody knows the slide's name yet, but it is on its way. */
export const useIsLoading = (row: SlideRow): boolean =>
  usePlaylists(({ detailsArriving }) => detailsArriving) && hasNoNameYet(row);

/** How far the slide's file has got; null while it isn't on its way. */
export function useSlideDownload(row: SlideRow): number | null {
  const percent = useFileDownload(row.song?.packageFileId ?? row.file_id);
  return percent ?? (isInFlight(row.file_status) ? (row.file_progress ?? 0) : null);
}

export const useFileDownload = (fileId: string | null): number | null =>
  useDownloadQueue((state) => {
    const entry = fileId ? byFile(state, fileId) : null;
    return entry && isOwedStatus(entry.status) ? entry.percent : null;
  });
