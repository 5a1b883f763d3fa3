/*
 * Keeps the downloads screen's wording in read-only groups, one for each subject. The failure to
 * remove a download is worded by a shared constant, so a change there changes it here too.
 */
import { DOWNLOAD_NOT_REMOVED } from '../../../../shared/customer-copy/files';
/** What the screen says that nobody else does. */
export const DOWNLOADS_COPY = {
  updateAvailable: 'Update available',
  cancelFailed: 'Could not cancel that download.',
  resumeFailed: 'Could not resume that download.',
  retryFailed: 'Could not retry that download.',
  removeFailed: DOWNLOAD_NOT_REMOVED,
} as const;

/**
 * `deleteFailed` is about the copy in the app, `removeFailed` about the whole item.
 */
export const MY_MEDIA_COPY = {
  originalGone: 'Original moved or deleted',
  deleteCopy: 'Delete copy',
  deleteFailed: 'The copy could not be deleted.',
  removeFailed: 'The item could not be removed from My Media.',
  serviceRuns: 'Copies can be deleted once the playlist has finished.',
} as const;

/**
 * `asOneSet` gives the reason why no single style can be removed.
 */
export const SERVICE_MUSIC_COPY = {
  removeAll: 'Remove all Pre & Post Service Music',
  removed: 'Removed Pre & Post Service Music',
  removeFailed: 'Could not remove those downloads.',
  asOneSet:
    "Pre & Post Service Music is downloaded and removed as one set — the styles share tracks, so they can't be removed separately. Playlists that use it will show a warning and can download it again.",
} as const;

/**
 * The title asks what `removeAll` above offers; change the two together.
 */
export const REMOVE_SERVICE_MUSIC_PROMPT = {
  title: 'Remove all Pre & Post Service Music?',
  message: 'Playlists that use it will need it downloaded again.',
  confirmText: 'Remove',
  destructive: true,
} as const;

/**
 * Each sentence names the action that failed.
 */
export const ARRANGEMENT_COPY = {
  renameFailed: "Couldn't rename the arrangement.",
  duplicateFailed: "Couldn't duplicate the arrangement.",
  removeFailed: "Couldn't remove the arrangement.",
} as const;
