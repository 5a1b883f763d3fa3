import { CONTENT_REMOVED_COPY, FILE_MISSING_COPY, MY_MEDIA_UNREADABLE_COPY } from '../../../shared/customer-copy/files';
import { UNAVAILABLE_SLIDE_COPY } from '../../../shared/customer-copy/playlists';
import { isUserMedia } from '../../../shared/files/access-type';
import type { LackingFile } from '../../../shared/files/file-sources';
import { isInFlight, wasOnDisk } from '../../../shared/files/file-status';
import type { SlideAvailability } from '../../../shared/playlists/playlist-rows';
import type { IncomingReference } from '../../../shared/slides/awaited-files';
import { nonEmptyString } from '../../../shared/values/json';
import type { FileToCheck } from '../../db/files/reads/files-to-check';

/** What a slide plays. */
export interface PlayedMedia {
  /** As the slide names it: it may have no row on this computer. */
  readonly fileId: string | null;
  readonly file: FileToCheck | null;
}

/** What an earlier check, a pull or a paste has found of a slide that names no file; nothing here could tell it anew. */
const FOUND_BEFORE: readonly SlideAvailability[] = ['media_expired', 'content_removed', 'missing_local'];

/** Whether a slide's media can be played; a file on its way counts as here. */
export function availabilityOf(
  { fileId, file }: PlayedMedia,
  stored: SlideAvailability,
  isOnDisk: (file: FileToCheck) => boolean,
): SlideAvailability {
  if (fileId === null) return FOUND_BEFORE.includes(stored) ? stored : 'missing';
  const isHere = file && (isInFlight(file.status) || (file.status === 'completed' && isOnDisk(file)));
  return isHere && file.contentRemovedAt === null ? 'available' : lackingStatus(file, null);
}

/** Why a place lacks its file, which a row here tells of or only the reference that it waits for. */
function lackingStatus(file: FileToCheck | null, awaited: IncomingReference | null): SlideAvailability {
  if (file && file.contentRemovedAt !== null) return 'content_removed';
  const isOwn = file ? isUserMedia(file.accessType) : awaited?.type === 'user_file';
  return isOwn ? 'missing_local' : 'missing';
}

export function lackingFile(
  file: FileToCheck | null,
  awaited: IncomingReference | null,
  status = lackingStatus(file, awaited),
): LackingFile {
  return {
    status,
    cloudBacked: file ? isUserMedia(file.accessType) && nonEmptyString(file.r2Key) : awaited?.type === 'user_file',
    refindable: status === 'missing_local' && file !== null && file.status !== 'removed' && Boolean(file.localPath),
  };
}

/** Why the slide can't play, as the operator reads it. */
export function reasonFor({ status, refindable }: LackingFile, file: FileToCheck | null): string {
  switch (status) {
    case 'missing':
      return wasHere(file) ? FILE_MISSING_COPY.onDisk : FILE_MISSING_COPY.notDownloaded;
    case 'missing_local':
      if (!file) return FILE_MISSING_COPY.notDownloaded;
      return refindable ? MY_MEDIA_UNREADABLE_COPY.cantOpen : UNAVAILABLE_SLIDE_COPY.myMediaRemoved;
    case 'content_removed':
      return CONTENT_REMOVED_COPY.reasonLine;
    case 'media_expired':
      return UNAVAILABLE_SLIDE_COPY.expired;
    case 'removed':
      return UNAVAILABLE_SLIDE_COPY.removed;
    default:
      return UNAVAILABLE_SLIDE_COPY.unknown;
  }
}

const wasHere = (file: FileToCheck | null) =>
  file !== null && wasOnDisk({ ...file, userMedia: isUserMedia(file.accessType) });
