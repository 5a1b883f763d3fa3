import { reasonOf } from '../../../shared/log';
import type { DownloadManager } from '../../downloads/manager';
import type { DownloadsInService } from '../../playback/channels/register-playback';
import type { PadQueue } from '../../playlists/pads/pad-queue';
import type { SongArrivalPorts } from '../../songs/arrivals/song-arrivals';
import type { Launch } from './application/before-ready';
import type { ComposedCloud } from './playlists/cloud';
import type { ComposedFullMixes } from './songs/full-mixes';
import type { ComposedSongs } from './songs/songs';

/** The areas that a downloaded file may concern. */
export interface ConcernedAreas {
  readonly downloads: { readonly manager: Pick<DownloadManager, 'onFileComplete' | 'onServiceFileComplete'> };
  readonly playback: DownloadsInService;
  readonly cloud: Pick<ComposedCloud, 'mendSlidesPlaying'>;
  readonly songs: Pick<ComposedSongs, 'arrive' | 'convert'> & {
    readonly fullMixes: Pick<ComposedFullMixes, 'fileLanded' | 'songLanded'>;
  };
  readonly playlists: { readonly pads: Pick<PadQueue, 'onSongLanded'> };
}

/** All that a downloaded file sets off: in this order, each of it also when another fails. Answers the same for a song. */
export function composeLandedFiles(
  { log }: Pick<Launch, 'log'>,
  { downloads, playback, cloud, songs, playlists }: ConcernedAreas,
): SongArrivalPorts['landed'] {
  const { onServiceFileComplete, onFileComplete } = downloads.manager;
  onServiceFileComplete(playback.takeServiceMusic);
  onFileComplete(playback.takeFile);
  onFileComplete(cloud.mendSlidesPlaying);
  onFileComplete(songs.fullMixes.fileLanded);
  // The song's first arrangement is there before its slides are.
  onFileComplete(songs.arrive);
  onFileComplete(songs.convert);

  /** In a turn of its own, once the landing is over. */
  const later = (run: () => void) =>
    setImmediate(() => {
      try {
        run();
      } catch (failure) {
        log.error('downloads.listener.failed', { channel: 'song-landed', reason: reasonOf(failure) });
      }
    });
  return (songId, packageFileId, landing) => {
    later(() => playlists.pads.onSongLanded(songId));
    later(() => songs.fullMixes.songLanded(songId, packageFileId, landing));
  };
}
