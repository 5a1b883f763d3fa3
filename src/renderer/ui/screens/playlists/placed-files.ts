import { useEffect, useReducer } from 'react';
import { useStore } from 'zustand';
import type { PlacedFile } from '../../../../shared/files/file-row';
import { canBeDownloaded } from '../../../../shared/files/file-sources';
import { isInFlight } from '../../../../shared/files/file-status';
import type { ValidationIssue } from '../../../../shared/ipc/playlists';
import type { SlideRow } from '../../../../shared/playlists/editor/slide-row';
import { hasNoNameYet } from '../../../../shared/playlists/editor/slide-title';
import {
  computeSlideshowIssues,
  slideshowIssueLine,
  unplayableSlides,
} from '../../../../shared/playlists/editor/slideshow-issues';
import { backgroundPreviewSource } from '../../kit/preview/use-card-previews';
import { stills } from '../../kit/stills/stills';
import { useVideoPoster } from '../../kit/stills/use-stills';
import { useDownloadQueue } from '../../window/downloads/download-queue';
import { isOwedStatus } from '../../window/downloads/queue/queue-state';
import { byFile } from '../../window/downloads/queue/selectors';
import { useFileRow } from '../../window/downloads/use-file-row';
import { isGathering, type PlaylistsState, usePlaylists } from './editor';
import { serviceMusic } from './service-music';

/** What keeps a slide from playing; nothing does once that is on its way. */
export function useSlideIssue(row: SlideRow): ValidationIssue | null {
  const issue = usePlaylists((state) => issueOf(state, row));
  const isAsked = usePlaylists((state) => isAskedFor(state, row));
  return useIsLoading(row) || isAsked ? null : issue;
}

/** The same of a slideshow: all that it lacks, in one line. */
export function useSlideshowIssue(row: SlideRow, children: readonly SlideRow[]): string | null {
  const backgrounds = usePlaylists((state) => state.backgroundIssues);
  const clause = useStore(serviceMusic, ({ facts }) => facts?.issueOf(row)?.text ?? null);
  const isAsked = usePlaylists(isGathering);
  const issues = isAsked ? [] : computeSlideshowIssues(row, children, backgrounds, clause);
  return slideshowIssueLine([...issues, ...unplayableSlides(children)]);
}

/** Nobody knows the slide's name yet, but it is on its way. */
export const useIsLoading = (row: SlideRow): boolean =>
  usePlaylists(({ detailsArriving }) => detailsArriving) && hasNoNameYet(row);

/** How far the slide's file has got; null while it isn't on its way. */
export function useSlideDownload(row: SlideRow): number | null {
  const percent = useFileDownload(row.song?.packageFileId ?? row.file_id);
  const isAsked = usePlaylists((state) => isAskedFor(state, row));
  return percent ?? (isInFlight(row.file_status) ? (row.file_progress ?? 0) : isAsked ? 0 : null);
}

export const useFileDownload = (fileId: string | null): number | null =>
  useDownloadQueue((state) => {
    const entry = fileId ? byFile(state, fileId) : null;
    return entry && isOwedStatus(entry.status) ? entry.percent : null;
  });

/** What lies behind a slide, or sounds under it; null while nobody knows it yet. A film without a picture is given one. */
export function usePlacedFile(fileId: string | null): PlacedFile | null {
  const [edition, readAgain] = useReducer((before: number) => before + 1, 0);
  useEffect(() => stills.onSaved((saved) => saved.fileId === fileId && readAgain()), [fileId]);
  const read = useFileRow(fileId, edition);
  useVideoPoster(fileId, read?.file?.preview_image_path ? null : backgroundPreviewSource(read?.file ?? null)?.local);
  const isAsked = usePlaylists(isGathering);
  return read && isAsked && read.file?.status !== 'completed' ? { ...read, isComing: true } : read;
}

const issueOf = ({ issues }: PlaylistsState, { id }: SlideRow) => issues.find(({ slideId }) => slideId === id) ?? null;

/** The operator's own files come from their account without a place in the download queue. */
function isAskedFor(state: PlaylistsState, row: SlideRow): boolean {
  const issue = isGathering(state) ? issueOf(state, row) : null;
  return issue !== null && canBeDownloaded(issue);
}
