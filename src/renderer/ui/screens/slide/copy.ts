/*
 * Holds the slide screen's notices and builds the question asked before a revert.
 */
import { SONG_EDITOR_COPY } from '../../../../shared/customer-copy/songs';
import type { ConfirmPrompt } from '../../window/tools/question';

/**
 * The failed download's text ends in a colon and a space, so that a detail can follow it directly.
 */
export const NOTICES = {
  queued: 'File queued for download',
  downloadFailed: 'Failed to download file: ',
  songFailed: 'The song could not be changed',
  changeFailed: 'The change could not be saved',
  updatedFailed: 'The updated arrangement could not be used',
  updatedOnAir: "This song is playing now, so the updated arrangement can't be used until it has finished.",
  revertFailed: 'The slide could not be reverted',
  revertOnAir: SONG_EDITOR_COPY.revertOnAir,
} as const;

/**
 * The name is a part of its own, apart from the fixed copy: "Lanterns" reads as Revert to
 * “Lanterns”?
 */
export const revertPrompt = (name: string): ConfirmPrompt => ({
  title: [{ copy: 'Revert to “' }, { name }, { copy: '”?' }],
  message: `${SONG_EDITOR_COPY.revertLoses}.`,
  confirmText: SONG_EDITOR_COPY.revert,
  destructive: true,
});
