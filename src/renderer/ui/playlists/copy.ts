/*
 * Keeps the wording of the playlist editor: passing notices, questions to confirm and the label of
 * an unavailable slide. Questions that are the same each time are constants, while those that
 * depend on the case are built by functions. A notice that ends in a colon and a space is an
 * opening, so that a reason can be put directly behind it.
 */
import { counted } from '../../../shared/customer-copy/counted';
import type { SlideRow } from '../../../shared/playlists/editor/slide-row';
import type { ConfirmPrompt } from '../shell/tools/question';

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
  nothingToDownload: 'No files available for re-download',
  someDownloadsFailed: 'Some downloads failed',
  downloadMissingFailed: 'Failed to download missing files: ',
  audioDownloadFailed: 'Failed to download audio',
  mediaDownloadFailed: 'Failed to download media',
  mediaChanged: 'Slide content replaced',
  mediaFailed: 'Failed to replace content: ',
} as const;

/**
 * `destructive` is set on the questions whose yes deletes or undoes something, as here.
 */
export const DELETE_PLAYLIST: ConfirmPrompt = {
  title: 'Delete Playlist',
  message: 'Are you sure you want to delete this playlist? This cannot be undone.',
  confirmText: 'Delete',
  destructive: true,
};

export const DISCARD_CHANGES: ConfirmPrompt = {
  title: 'Discard pending changes?',
  message: 'This will undo the changes you haven’t applied.',
  confirmText: 'Revert',
  destructive: true,
};

/**
 * Not marked destructive: a yes ends the playback but deletes nothing from either playlist.
 */
export const STOP_AND_START: ConfirmPrompt = {
  title: 'Stop current playlist?',
  message: 'A playlist is currently playing. Stop it and start this one?',
  confirmText: 'Stop and start',
  destructive: false,
};

/**
 * The caller words the message, since it depends on the slides concerned; title and button stay
 * the same.
 */
export const unavailableSlides = (message: string): ConfirmPrompt => ({
  title: 'Unavailable Slides',
  message,
  confirmText: 'Continue',
  destructive: false,
});

/**
 * Expects the rows inside the slide that is to go, not the slide itself. They decide the wording,
 * because removing a slideshow takes its slides along.
 */
export function removeSlide(children: readonly SlideRow[]): ConfirmPrompt {
  // An empty list means a single slide, so a slideshow with nothing in it is asked about as a
  // slide too.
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
