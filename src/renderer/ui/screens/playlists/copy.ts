/*
 * Holds the words that the playlist screens show: short notices, and the contents of the prompts
 * that ask for a yes or no. A prompt whose words stay the same is a constant; one that depends on
 * a slide, a name or the state of the cloud is a function that builds a new ConfirmPrompt from its
 * arguments. Nothing here opens a window or keeps state. Notices that end in a colon and a space
 * are beginnings, to be followed by the reason.
 */
import { REDOWNLOAD_COPY } from '../../../../shared/customer-copy/files';
import { OVER_PLAYLIST_COPY } from '../../../../shared/customer-copy/playback';
import { CLOUD_PLAYLISTS_COPY } from '../../../../shared/customer-copy/playlists';
import type { SlideRow } from '../../../../shared/playlists/editor/slide-row';
import { counted } from '../../../../shared/words/counted';
import type { ConfirmPrompt } from '../../window/tools/question';

/** What the editor says in passing. */
export const NOTICES = {
  listFailed: 'Your playlists couldn’t be read. Please try again.',
  openFailed: 'That playlist couldn’t be opened. Please try again.',
  createFailed: 'Failed to create playlist',
  updateFailed: 'Failed to update playlist',
  duplicateFailed: 'Failed to duplicate playlist',
  deleteFailed: 'Failed to delete playlist',
  duplicated: 'Playlist duplicated',
  isOnAir: 'Stop playback before deleting this playlist.',
  removeFailed: 'Failed to remove slide',
  slideDuplicateFailed: 'Failed to duplicate slide',
  copyFailed: 'Failed to copy slide',
  pasteFailed: 'Failed to paste slide',
  slideshowFailed: 'Failed to add slideshow',
  applyFailed: 'Apply failed: ',
  revertFailed: 'Revert failed. Nothing was reverted.',
  reverted: 'Reverted pending changes.',
  startFailed: 'Could not start playback: ',
  playFailed: 'Failed to start playback: ',
  nothingToDownload: REDOWNLOAD_COPY.noneAvailable,
  someDownloadsFailed: 'Some downloads failed',
  downloadMissingFailed: 'Failed to download missing files: ',
  mediaChanged: 'Slide content replaced',
  mediaFailed: 'Failed to replace content: ',
  noConnection: 'Could not connect',
  cloudListFailed: 'Failed to load',
  cloudPulled: 'Playlist downloaded',
  cloudPlaylistTooNew: 'This playlist was saved from a newer version of the app. Update the app to use it.',
  replaceOnAir: 'Stop playback before replacing this playlist.',
  cloudDeleted: 'Deleted from cloud',
  cloudDeleteFailed: 'Failed to delete: ',
  cloudSaved: 'Saved to cloud',
  cloudSaveFailed: 'An unknown error occurred while saving to the cloud.',
} as const;

/**
 * The number and its noun are joined by `counted`, so 2 gives “Downloaded 2 files”.
 */
export const downloadedFiles = (count: number): string => `Downloaded ${counted(count, 'file')}`;

/** A playlist of the account that only a newer version opens. */
export const STUB_COPY = {
  checking: 'Checking for updates…',
  updateWaits: 'An update is available — follow the update prompt to install it.',
  noUpdate: 'No update available yet. Please try again later.',
  checkFailed: 'Could not check for updates. Please check your connection and try again.',
  hasCopy: "This notice can't be removed yet — a copy of this playlist is still on this device.",
  removeFailed: 'Could not remove this playlist. Please try again.',
} as const;

/**
 * The message names no playlist, so one constant serves them all; deleteFromCloud, which does name
 * it, has to be a function.
 */
export const DELETE_PLAYLIST: ConfirmPrompt = {
  title: 'Delete Playlist',
  message: 'Are you sure you want to delete this playlist? This cannot be undone.',
  confirmText: 'Delete',
  destructive: true,
};

/**
 * It speaks of unapplied changes alone, so it must not stand before an action that also takes back
 * applied ones.
 */
export const DISCARD_CHANGES: ConfirmPrompt = {
  title: 'Discard pending changes?',
  message: 'This will undo the changes you haven’t applied.',
  confirmText: 'Revert',
  destructive: true,
};

/**
 * The spread comes first, so `destructive: false` holds even if the shared words bring a value of
 * their own.
 */
export const STOP_AND_START: ConfirmPrompt = {
  ...OVER_PLAYLIST_COPY.playlist,
  destructive: false,
};

/**
 * The message arrives finished, line breaks included. The text from buildIssuesMessage fits here:
 * it ends in a question that “Continue” answers.
 */
export const unavailableSlides = (message: string): ConfirmPrompt => ({
  title: 'Unavailable Slides',
  message,
  confirmText: 'Continue',
  destructive: false,
});

/**
 * Takes the rows inside the one to be removed, not that row itself. Three of them give “Remove
 * Slideshow” and “The 3 slides inside it will be deleted too.”
 */
export function removeSlide(children: readonly SlideRow[]): ConfirmPrompt {
  // A slideshow without slides passes an empty list as well, and so gets the words for a single
  // slide.
  const hasSlides = children.length > 0;
  return {
    title: hasSlides ? 'Remove Slideshow' : 'Remove Slide',
    message: hasSlides
      ? `Remove this slideshow from the playlist? The ${counted(children.length, 'slide')} inside it will be deleted too.`
      : 'Remove this slide from the playlist?',
    confirmText: 'Remove',
    destructive: true,
  };
}

export const UNAVAILABLE_SLIDE = 'This slide is unavailable';

/**
 * Not destructive, because the words promise that local content stays. That promise has to hold
 * for whatever the confirmation starts.
 */
export const PERMISSIONS_REQUIRED: ConfirmPrompt = {
  title: 'Permissions Required',
  message:
    "Cloud sync requires updated permissions. You'll be taken to sign in again — your local content will not be affected.",
  confirmText: 'Re-authorise',
  destructive: false,
};

/**
 * The message is in three parts so that the name stays apart from the app’s own words. Joined into
 * one string, the two could no longer be told apart by what draws them.
 */
export const deleteFromCloud = (name: string): ConfirmPrompt => ({
  title: 'Delete from Cloud',
  message: [{ copy: 'Delete "' }, { name }, { copy: '" from the cloud? This does not affect local copies.' }],
  confirmText: 'Delete',
  destructive: true,
});

/**
 * Destructive because the version in the cloud, saved from another device, is what gets replaced.
 * The note offers the way to keep both.
 */
export const REPLACE_IN_CLOUD: ConfirmPrompt = {
  title: 'Changed on another device',
  message:
    'This playlist was saved to the cloud from another device after you last saved or downloaded it here. Replace that version?',
  note: 'To keep both, cancel, then download the cloud version as a duplicate.',
  confirmText: 'Replace',
  destructive: true,
};

/**
 * The two flags work independently: `isThere` picks the question and the button, `hasMyMedia`
 * picks the note. With `isThere` true and `hasMyMedia` false it asks to update the cloud version,
 * notes the other devices, and the button reads “Update”.
 */
export const saveToCloud = ({
  isThere,
  hasMyMedia,
}: {
  readonly isThere: boolean;
  readonly hasMyMedia: boolean;
}): ConfirmPrompt => ({
  title: 'Save to Cloud',
  message: isThere ? 'Update the cloud version of this playlist?' : 'Save this playlist to the cloud?',
  note: hasMyMedia
    ? CLOUD_PLAYLISTS_COPY.userMediaWindow
    : 'Once saved, you can download this playlist on other devices signed into the same account.',
  confirmText: isThere ? 'Update' : 'Save',
  destructive: false,
});
