/** Why a file can't be put on a playlist now, wherever that was asked. */
export const ADD_TO_PLAYLIST_COPY = {
  notDownloadable: 'Failed to add to playlist: this file cannot be downloaded right now.',
} as const;
