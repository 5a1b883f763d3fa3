import type { MediaSources } from '../../playlists/issues/download-missing';

/** For what shows an included playlist before its media are here. */
export const noDetails = async () => undefined;

/** For the operator's own media of a playlist: it lacks none that could be fetched. */
export const noMediaSources: Pick<MediaSources, 'hydrationSettled' | 'downloadUserMedia'> = {
  hydrationSettled: noDetails,
  downloadUserMedia: async () => ({ downloaded: 0 }),
};
