import { CLOUD_PLAYLISTS_COPY } from '../../../../../shared/customer-copy/playlists';
import type { CloudPlaylistSummary, CloudProgress } from '../../../../../shared/ipc/cloud-sync';
import { round } from '../../../../../shared/values/rounding';
import { megabytes } from '../../../../../shared/words/file-size';

/** How far a playlist is on its way into the operator's account. */
export interface CloudProgressView {
  readonly message: string;
  /** Holds a file's name, and stands as it is. */
  readonly detail: string;
  /** Null where nobody can tell. */
  readonly percent: number | null;
}

export const PREPARING: CloudProgressView = { message: CLOUD_PLAYLISTS_COPY.preparing, detail: '', percent: null };

/** Null for what says nothing new. */
export function cloudProgressView(progress: CloudProgress): CloudProgressView | null {
  const { stage, uploadedBytes = 0, totalBytes = 0, filename } = progress;
  switch (stage) {
    case 'uploading_media':
      if (totalBytes <= 0) return { message: 'Uploading media...', detail: filesOf(progress), percent: null };
      return {
        message: 'Uploading media...',
        detail: `${megabytes(uploadedBytes)} / ${megabytes(totalBytes)}${filename ? ` — ${filename}` : ''}`,
        percent: Math.min(100, round((uploadedBytes * 100) / totalBytes, 0)),
      };
    case 'downloading_media':
      return { message: 'Downloading media...', detail: filesOf(progress), percent: null };
    case 'downloading_playlist':
      return { message: CLOUD_PLAYLISTS_COPY.downloadingPlaylist, detail: '', percent: null };
    case 'saving':
      return { message: 'Saving playlist...', detail: '', percent: null };
    default:
      return null;
  }
}

const filesOf = ({ current = 0, total = 0, filename = '' }: CloudProgress): string =>
  total > 0 ? `${current}/${total} — ${filename}` : '';

/** Playlists saved by early versions may have no name. */
export const cloudTitle = ({ name }: Pick<CloudPlaylistSummary, 'name'>): string => name || 'Untitled';
