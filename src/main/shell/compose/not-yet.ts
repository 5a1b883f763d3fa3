import type { FileQueue } from '../../playlists/channels/ports';
import type { MediaSources } from '../../playlists/issues/download-missing';

/** For the Full mixes: no song is owed one. */
export const noOwedPacks = () => undefined;

/** For the updates: every version may talk to the service, and a failed sign-in asks for no newer one. */
export const noUpdates = { isUpdateRequired: () => false, checkNow: () => undefined };

/** For the videos that become songs: none was asked for. */
export const noSongsOfVideos = () => false;

/** For films whose slides take their song's package instead: none does. */
export const noSongVideos = { routedVideos: () => new Set<string>(), queuePackage: async () => null };

/** For what shows an included playlist before its media are here. */
export const noDetails = async () => undefined;

const nothingQueued = async () => ({ queued: 0, fileIds: [] });

/** For the operator's own media and the Full mixes of a playlist: it lacks none that could be fetched. */
export const noMediaSources: Omit<
  MediaSources,
  keyof FileQueue | 'fetchCloudPlaylist' | 'queueServiceMusic' | 'queueMissingCoverage'
> = {
  hydrationSettled: noDetails,
  downloadUserMedia: async () => ({ downloaded: 0 }),
  queueFullMixes: nothingQueued,
};
