import type { PlaybackFault } from '../files/playback-fault';

// Words only: nothing branches on a sentence. The surface that draws one puts it into the account's spelling.

/**
 * A file or an item that its seller has withdrawn: trying again doesn't bring it back. The first four are stored with the
 * file's row and never change.
 */
export const CONTENT_REMOVED_COPY = {
  itemTitle: 'Content Removed',
  itemDetail: 'This content is no longer available from the seller.',
  fileTitle: 'File No Longer Available',
  fileDetail: 'This file has been removed by the seller and can no longer be downloaded.',
  reasonLine: 'File no longer available',
  rowNote: 'File removed by seller',
} as const;

/** The first is stored with the file's row. */
export const NO_ROOM_COPY = {
  file: 'There is not enough free space on this computer to download this file.',
  files: 'There is not enough free space on this computer to download these files.',
} as const;

export const filesNoLongerAvailable = (count: number): string =>
  `${count} ${count === 1 ? 'file is' : 'files are'} no longer available`;

export const someFailedFilesNoLongerAvailable = (count: number): string =>
  `Some downloads failed. ${filesNoLongerAvailable(count)}.`;

/** A file that a download brings back. */
export const FILE_MISSING_COPY = {
  onDisk: 'File not found on disk',
  notDownloaded: 'Content not downloaded',
  short: 'File not found',
} as const;

/** The operator's own file no longer opens: choosing it again mends every slide that shows it. */
export const MY_MEDIA_UNREADABLE_COPY = {
  cantOpen: "Can't open this file",
  chooseAgain: 'Choose it again',
} as const;

/** What isn't seen or heard of a file that is here. */
const PLAYBACK_FAULTS: Readonly<Record<PlaybackFault, string>> = {
  picture: "This computer can't show its picture",
  sound: "This computer can't play its sound",
  all: "This computer can't play it",
  cut: 'It is damaged, or still being copied',
};

/** Null where all of it plays. */
export const playbackFaultLine = (fault: PlaybackFault | null): string | null => fault && PLAYBACK_FAULTS[fault];

export const MY_MEDIA_TITLE = 'My Media';

/** Before an entry leaves My Media. */
export const MY_MEDIA_REMOVE_COPY = {
  action: 'Remove from My Media',
  title: 'Remove from My Media?',
  message:
    'Your original file stays where it is, and any copy the app kept is deleted. Slides showing this item will mark it as missing.',
  confirm: 'Remove',
} as const;

/** Before media of the operator's own are deleted that came with a playlist. */
export const FETCHED_MEDIA_WARNING =
  'This may be the only copy: your account keeps your own media for just 48 hours after a playlist was saved. Playlists that use it show it as missing.';

/** By what is deleted with the entry. */
const MY_MEDIA_REMOVALS = {
  copy: MY_MEDIA_REMOVE_COPY,
  'only-copy': {
    title: 'Delete the only copy?',
    message:
      'The original of this file has been moved or deleted, so this copy is the only one. Deleting it removes the item from My Media, and any slides that use it will show it as missing.',
    confirm: 'Delete',
  },
  // This computer never had its original.
  fetched: { ...MY_MEDIA_REMOVE_COPY, message: FETCHED_MEDIA_WARNING },
} as const;

export function myMediaRemovePrompt(name: string, deleted: keyof typeof MY_MEDIA_REMOVALS) {
  const { title, message, confirm } = MY_MEDIA_REMOVALS[deleted];
  return { title, message, confirmText: confirm, destructive: true, details: [name] };
}

/** Why a file isn't taken into My Media. */
export const MY_MEDIA_REFUSAL = {
  notAFile: 'Not a file',
  format: 'Unsupported format',
  contents: 'File contents do not match extension',
  empty: 'The file is empty',
  unreadable: "The file can't be read",
} as const;

export const MY_MEDIA_FOUND = 'File found';
export const MY_MEDIA_NOT_FOUND = 'Failed to find the file';

/** The chosen file is another one than the item's. */
export const USE_DIFFERENT_FILE = {
  title: 'Use a different file?',
  message: "This isn't the file you imported. Every slide that uses this item will show the new file instead.",
  confirmText: 'Use this file',
  destructive: false,
} as const;

export const myMediaRemoved = (slidesAffected: number): string =>
  slidesAffected > 0 ? `Removed — ${slidesAffected} slide(s) will show as missing` : 'File removed';

/** A file that can't join a playlist at present. */
export const ADD_TO_PLAYLIST_COPY = {
  notDownloadable: 'Failed to add to playlist: this file cannot be downloaded right now.',
} as const;

export const DOWNLOAD_NOT_REMOVED = 'Could not remove that download.';
export const NEEDED_ON_AIR = 'The service that is playing needs this download.';

/** There is nothing to fetch. */
export const DOWNLOAD_QUEUE_COPY = {
  noFiles: 'No files to download',
} as const;

/** Fetching again what should be here. */
export const REDOWNLOAD_COPY = {
  fileNotAvailable: 'File not available for re-download',
  noneAvailable: 'No files available for re-download',
  helper:
    'Fetches every downloaded song, video and stock item again, one at a time, so what you have keeps playing until its new copy arrives. Use this if downloads play incorrectly or will not open.',
} as const;

const DOWNLOADS_NOT_AFFECTED = 'Your downloads are not affected.';

/** Emptying the cache of downloads. */
export const CLEAR_CACHE_COPY = {
  description: `Remove orphaned preview clips and cached images from deleted downloads. ${DOWNLOADS_NOT_AFFECTED}`,
  confirmBody: `Removes orphaned preview clips and cached images from deleted downloads. ${DOWNLOADS_NOT_AFFECTED}`,
} as const;

/** Why an item is the customer's to use already. */
export const ACCESS_GRANT_COPY = {
  freeLabel: 'Included free',
  subscriptionLabel: 'Subscription',
  subscriptionRibbon: 'Included in your subscription',
  cloudPlaylistLabel: 'Cloud playlist media',
  stockLabel: 'Stock media',
  userMediaLabel: 'My media',
} as const;
