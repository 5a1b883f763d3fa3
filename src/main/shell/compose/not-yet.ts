import type { PlaybackChannelPorts } from '../../playback/channels/ports';
import type { HeldMedia } from './media';

/** An application that doesn't download yet replaces no file, and holds no song. */
export const noHeldMedia: HeldMedia = { keptCopy: () => null, songMember: () => null };
export const noLandedSong = () => null;
export const noServiceMusic = () => [];

type InService = Pick<PlaybackChannelPorts, 'loader' | 'downloads' | 'songPadMissing' | 'restoreSnapshot'>;

/** A service that takes neither edits nor downloads yet: no edited playlist is found, and no copy was kept. */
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
