import type { PlaybackChannelPorts } from '../../playback/channels/ports';
import type { FileQueue, SlideClipboard } from '../../playlists/channels/ports';
import type { MediaSources } from '../../playlists/issues/download-missing';
import type { SlideKeys } from '../../playlists/ports';
import type { HeldMedia } from './media';

/** For the downloads: no file is being replaced, and no song package is here. */
export const noHeldMedia: HeldMedia = { keptCopy: () => null, songMember: () => null };

/** For the song packages: no folder holds a song that can be played. */
export const noLandedSong = () => null;

/** For the feed of service music: it lists no track. */
export const noServiceMusic = () => [];

type InService = Pick<PlaybackChannelPorts, 'loader' | 'downloads' | 'songPadMissing'>;

/** For the edits and the downloads of a running service: an Apply is refused, and nothing lands. */
export function notYetInService(loader: PlaybackChannelPorts['loader']): InService {
  const nothing = () => undefined;
  return {
    loader: { ...loader, prepareLivePlaylist: () => null },
    downloads: { onDownloadComplete: nothing, onFileDownloaded: nothing },
    songPadMissing: nothing,
  };
}

/** For the updates: every version may talk to the service, and a failed sign-in asks for no newer one. */
export const noUpdates = { isUpdateRequired: () => false, checkNow: () => undefined };

const refused = (reason: string) => (): never => {
  throw new Error(reason);
};
/** For the videos that become songs: none was asked for. */
export const noSongsOfVideos = () => false;

/** For the look-up of slides' keys: it can't be made now. */
export const noSlideKeys: SlideKeys = {
  ensureSlideKey: async () => ({ kind: 'refused', reason: 'server' }),
  ensureKeysForPlaylist: async () => undefined,
};

/** For the links of arrived files: every slide has the shape of its file. */
export const noShapeRepair = () => 0;

const notCopied = refused('Slides cannot be copied to other playlists yet');
export const noClipboard: SlideClipboard = { serialiseSlideForClipboard: notCopied, pasteSlide: notCopied };

const notQueued = refused('Files cannot be downloaded yet');
export const noFileQueue: FileQueue = {
  queueStoreRefs: notQueued,
  queueStockRefs: notQueued,
  requeueFiles: notQueued,
  logQueueRequest: notQueued,
};

const nothingQueued = async () => ({ queued: 0, fileIds: [] });

/** For the account, the pads, the Full mixes and the service music of a playlist: it lacks none that could be fetched. */
export const noMediaSources: Omit<MediaSources, keyof FileQueue> = {
  hydrationSettled: async () => undefined,
  fetchCloudPlaylist: async () => null,
  queueServiceMusic: nothingQueued,
  downloadUserMedia: async () => ({ downloaded: 0 }),
  queueMissingCoverage: nothingQueued,
  queueFullMixes: nothingQueued,
};
