/** A multitrack song's download. */
export const SONG_PACKAGE_COPY = {
  entry: 'Multitrack song',
  refused: "This song's download is not a package this app can play.",
  fullMixMissing: 'The full mixer isn’t on this computer.',
  fullMixDownloading: 'Downloading the full mixer',
} as const;

/** What the Song Editor and a slide's settings both say. */
export const SONG_EDITOR_COPY = {
  unreadable: 'This song could not be opened for editing',
  revertOnAir: "This song is playing now, so it can't be reverted until it has finished.",
  revertLoses:
    'This slide will play the saved arrangement as it is now. The changes made to it for this playlist will be lost',
  revert: 'Revert',
  padHeld: 'Held until you carry on',
  keyTempoHeld:
    "Key and tempo can't be changed while this song is playing in a service. Set them before the service starts.",
} as const;

/** Before the full mixes make room. */
export const REMOVE_FULL_MIXES_COPY = {
  question: 'Remove the full mixes?',
} as const;

/** A song's Full mix: every instrument in a file of its own. */
export const SONG_FULL_MIX_COPY = {
  title: 'Full mix',
  body: 'Every instrument gets its own fader.',
  download: 'Download',
  remove: 'Remove full mix',
  removeTitle: 'Remove the full mix?',
  removeConfirm: 'Remove',
  removeKeeps: 'The Simple mix stays, and you can download the full mix again at any time.',
  removePlaysSimple: "These arrangements use it, and play the simple mix until it's downloaded again:",
  playsSimple: 'This arrangement has full mix changes. It plays the simple mix until the full mix is downloaded.',
  notDuringService: "The full mix can't be removed while a service is playing.",
  notRemoved: "The full mix couldn't be removed. Try again.",
  notStarted: "The download couldn't start. Check this computer is online and try again.",
} as const;

/** The switch between a song's two mixes. */
export const FULL_MIXER_COPY = {
  title: 'Full mixer',
  on: 'Every instrument has its own fader for this song.',
  off: 'Vocals only for this song.',
  notSaved: "The switch couldn't be saved. Try again.",
  fullNextPlay: 'Pause and play again to hear the Full mix.',
  simpleNextPlay: 'Pause and play again to hear the Simple mix.',
} as const;

/** The seller has replaced a song that is here. */
export const SONG_UPDATE_COPY = {
  title: 'This song has been updated',
  body: 'Update to get the latest version. Your arrangements are kept.',
  update: 'Update song',
  updating: 'Updating song…',
} as const;

/** The song list as a file. */
export const SONG_LIST_COPY = {
  building: 'Building song list…',
  buildFailed: 'Could not build the song list — check your connection',
  storeEmpty: 'No products in this store to export',
  downloadsEmpty: 'No downloaded songs to export',
  saved: 'Song list saved',
  saveFailed: 'Could not save the song list',
} as const;

/** Before a song that is here already is downloaded again. */
export const STORE_SONG_COPY = {
  againTitle: 'Already downloaded',
  againConfirm: 'Add arrangement',
  againFailed: 'The arrangement could not be added. Try again.',
  replaceTitle: 'Replace your video version?',
  replaceConfirm: 'Replace',
} as const;

export const storeSongArrangementCount = (count: number): string =>
  count === 1 ? '1 arrangement' : `${count} arrangements`;

export const storeSongAgainMessage = (title: string, name: string): string =>
  `“${title}” is already downloaded. Downloading it again adds a new arrangement, “${name}”. Only missing files are downloaded.`;

export const storeSongReplaceMessage = (title: string): string =>
  `You have the video version of “${title}”. This replaces it with the new multitrack version, and your playlists will use the multitrack. You can undo this in Downloads for 7 days.`;

const PLAYLISTS_KEEP_THEIR_COPY = 'Songs in playlists keep their own copy';

/** Before one saved arrangement goes. */
export const REMOVE_ARRANGEMENT_PROMPT = {
  title: 'Remove this arrangement?',
  message: `${PLAYLISTS_KEEP_THEIR_COPY}.`,
  confirmText: 'Remove',
  destructive: true,
} as const;

/** Deleting an item from this computer. */
export const DELETE_DOWNLOAD_COPY = {
  deleteSong: 'Delete song',
  deleteDownload: 'Delete download',
  confirm: 'Delete',
} as const;

export const deleteDownloadTitle = (title: string): string => `Delete “${title}”?`;

/** With the number of a song's saved arrangements, or null for any other item. */
export function deleteDownloadMessage(arrangements: number | null): string {
  if (arrangements === null) {
    return 'All of its downloaded files are deleted. Playlists that use them show them as missing until you download them again.';
  }
  const gone = arrangements === 1 ? 'its arrangement' : `all ${arrangements} of its arrangements`;
  return `The song and ${gone} are deleted. ${PLAYLISTS_KEEP_THEIR_COPY}, but show as missing until you download the song again.`;
}

/** In the place of a song's pad that has yet to be downloaded. */
export const missingPadNote = (key: string): string =>
  `Warm Pad ${key} isn't on this computer yet. It downloads when you're online.`;
