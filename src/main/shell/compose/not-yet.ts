import type { PlaybackChannelPorts } from '../../playback/channels/ports';
import type { HeldMedia } from './media';

/** For the downloads: no file is being replaced, and no song package is here. */
export const noHeldMedia: HeldMedia = { keptCopy: () => null, songMember: () => null };

/** For the song packages: no folder holds a song that can be played. */
export const noLandedSong = () => null;

/** For the feed of service music: it lists no track. */
export const noServiceMusic = () => [];

type InService = Pick<PlaybackChannelPorts, 'loader' | 'downloads' | 'songPadMissing' | 'restoreSnapshot'>;

/** For the edits and the downloads of a running service: an Apply and a Revert are refused, and nothing lands. */
export function notYetInService(loader: PlaybackChannelPorts['loader']): InService {
  const nothing = () => undefined;
  return {
    loader: { ...loader, prepareLivePlaylist: () => null },
    downloads: { onDownloadComplete: nothing, onFileDownloaded: nothing },
    songPadMissing: nothing,
    restoreSnapshot() {
      throw new Error('No copy of the playlist is kept');
    },
  };
}

/** For the updates: every version may talk to the service, and a failed sign-in asks for no newer one. */
export const noUpdates = { isUpdateRequired: () => false, checkNow: () => undefined };
