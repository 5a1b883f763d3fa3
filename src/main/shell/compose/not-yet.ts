import type { FileQueue } from '../../playlists/channels/ports';
import type { MediaSources } from '../../playlists/issues/download-missing';
import type { SlideKeys } from '../../playlists/ports';

const nothing = () => undefined;

/** For the queue of pads: a pad that a song lacks isn't fetched. */
export const noPadQueue = nothing;

/** For the Full mixes: no song is owed one. */
export const noOwedPacks = nothing;

/** For the updates: every version may talk to the service, and a failed sign-in asks for no newer one. */
export const noUpdates = { isUpdateRequired: () => false, checkNow: () => undefined };

/** For the videos that become songs: none was asked for. */
export const noSongsOfVideos = () => false;

/** For the look-up of slides' keys: it can't be made now. */
export const noSlideKeys: SlideKeys = {
  ensureSlideKey: async () => ({ kind: 'refused', reason: 'server' }),
  ensureKeysForPlaylist: async () => undefined,
};

/** For films whose slides take their song's package instead: none does. */
export const noSongVideos = { routedVideos: () => new Set<string>(), queuePackage: async () => null };

/** For what shows an included playlist before its media are here. */
export const noDetails = async () => undefined;

const nothingQueued = async () => ({ queued: 0, fileIds: [] });

/** For the operator's own media, the pads and the Full mixes of a playlist: it lacks none that could be fetched. */
export const noMediaSources: Omit<MediaSources, keyof FileQueue | 'fetchCloudPlaylist' | 'queueServiceMusic'> = {
  hydrationSettled: noDetails,
  downloadUserMedia: async () => ({ downloaded: 0 }),
  queueMissingCoverage: nothingQueued,
  queueFullMixes: nothingQueued,
};
