/*
 * Chooses what a background can be drawn from: the kept preview serves as the still whatever the
 * status, while the file itself counts only once its download is completed and its address begins
 * with `file:`.
 */
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { editionUrl, toFileUrl } from '../../../../shared/files/file-url';

/** What a downloaded background can show; addresses, or null. */
export interface BackgroundSource {
  /** Drawn until a still of the film has been taken. */
  readonly still: string | null;
  readonly video: string | null;
  readonly picture: string | null;
}

export type BackgroundFile = Pick<
  DownloadedFile,
  'preview_image_path' | 'local_path' | 'content_hash' | 'media_type' | 'status'
>;

export function backgroundStillSource(file: BackgroundFile | null): BackgroundSource {
  const kept = file?.preview_image_path ? toFileUrl(file.preview_image_path) : null;
  const local = file?.status === 'completed' ? editionUrl(file.local_path, file.content_hash) : '';
  if (local.startsWith('file:')) {
    // Without a preview an image is its own still; a video in that case has null until one is
    // taken.
    if (file?.media_type === 'image') return { still: kept ?? local, video: null, picture: local };
    if (file?.media_type === 'video') return { still: kept, video: local, picture: null };
  }
  // Reached by a null file, an unfinished download and other media types.
  return { still: kept, video: null, picture: null };
}
