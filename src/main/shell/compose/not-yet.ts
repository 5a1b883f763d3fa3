import type { MediaSources } from '../../playlists/issues/download-missing';

/** For the updates: every version may talk to the service, and a failed sign-in asks for no newer one. */
export const noUpdates = { isUpdateRequired: () => false, checkNow: () => undefined };

/** For what shows an included playlist before its media are here. */
export const noDetails = async () => undefined;

/** For the operator's own media of a playlist: it lacks none that could be fetched. */
export const noMediaSources: Pick<MediaSources, 'hydrationSettled' | 'downloadUserMedia'> = {
  hydrationSettled: noDetails,
  downloadUserMedia: async () => ({ downloaded: 0 }),
};
