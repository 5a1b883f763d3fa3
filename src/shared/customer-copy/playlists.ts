/** A write that was refused. What was typed stays in its field, and goes with the next write. */
export const CHANGE_NOT_SAVED = 'That change couldn’t be saved. Please try again.';

/** Why a slide can't go, or become, what it was asked to. */
export const PLAYLIST_RULES_COPY = {
  notASlideshow: 'This slide is not a slideshow',
  audioOnSlideshowChild: 'A slide inside a slideshow cannot have its own audio',
  roleOnSlideshowChild: 'A slide inside a slideshow cannot be a pre/post-service element',
} as const;

/** Why a slide can't play, where its file doesn't tell. */
export const UNAVAILABLE_SLIDE_COPY = {
  myMediaRemoved: 'User media removed',
  expired: 'Expired from cloud — save playlist to cloud again from original device',
  removed: 'Item removed from library',
  unknown: 'Unknown issue',
  untitled: 'Unknown',
} as const;

/** The way to the next song or slide. */
export const PLAYLIST_EDITOR_COPY = {
  addSlide: 'Add song or slide',
  emptyPrompt: 'Add songs or slides to start building your playlist',
} as const;

/** Why a play, or a press during one, can't go ahead. */
export const PLAYBACK_REFUSAL_COPY = {
  cannotPlay: 'That item cannot be played right now.',
  fileUnavailable: 'This file is not available',
  nothingOnAir: 'No active session',
  playlistGone: 'Playlist not found',
  slideGone: 'Slide not found',
  noFile: 'No file',
  noSlide: 'No slide',
  noArrangement: 'No arrangement',
  noSong: 'No song',
  noPlaylist: 'No playlist',
  noVocalLevel: 'No vocal level',
  unknownPad: 'Unknown pad purpose',
} as const;

/** Before a service that still runs is ended. */
export const END_PLAYLIST_PROMPT = {
  title: 'End playlist?',
  message: 'The playlist is still playing. Ending it stops playback and closes the player.',
  confirmText: 'End playlist',
  destructive: false,
} as const;

/** No cause is given: these are read in the middle of a service. */
export const SLIDE_AUDIO_COPY = {
  removed: 'Audio removed from slide',
  removeFailed: 'Failed to remove audio',
  addFailed: 'Failed to add audio',
} as const;

/** Music that a later version chose; it isn't replaced by any other. */
export const SLIDESHOW_MUSIC_COPY = {
  selectionUnrecognised: "Music selection isn't recognised — choose it again",
} as const;

/** Playlists in the operator's account. */
export const CLOUD_PLAYLISTS_COPY = {
  pullFailed: "This playlist couldn't be downloaded. Please try again.",
  downloadingPlaylist: 'Downloading playlist...',
  preparing: 'Preparing...',
  saveFailedTitle: 'Could not save to cloud',
  noConnection: "The cloud can't be reached right now. Check your connection and try again.",
  tooLarge: 'This playlist is too large to save to the cloud.',
  savedByNewer:
    'This playlist was saved from a newer version of the app. Update the app before saving it to the cloud again.',
  nothingAvailable: 'Playlist has no available slides',
  replacingDiscards: 'Replacing it will discard the changes made here since it was last saved or downloaded.',
  userMediaWindow:
    'Your personal media files will be stored in the cloud to allow downloading on other devices for 48 hours. Re-save to extend this period.',
} as const;

export const reauthFailed = (reason: string): string => `Re-authorisation failed: ${reason}`;
