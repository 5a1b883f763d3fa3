import { reasonOf } from '../../../shared/log';
import type { ShapeRepair } from '../../cloud/link/repair-shapes';
import type { DownloadManager } from '../../downloads/manager';
import type { DownloadsInService } from '../../playback/features/downloads-in-service';
import type { PadQueue } from '../../playlists/pads/pad-queue';
import type { Launch } from './application/launch';
import type { ComposedFullMixes } from './songs/full-mixes';
import type { ComposedSongs } from './songs/songs';

/** The areas that a downloaded file may concern. */
export interface ConcernedAreas {
  readonly downloads: { readonly manager: Pick<DownloadManager, 'onFileComplete' | 'onServiceFileComplete'> };
  readonly playback: DownloadsInService;
  readonly cloud: { readonly shapes: Pick<ShapeRepair, 'fileLanded'> };
  readonly songs: Pick<ComposedSongs, 'arrive' | 'convert'> & {
    readonly fullMixes: Pick<ComposedFullMixes, 'fileLanded' | 'songLanded'>;
  };
  readonly playlists: { readonly pads: Pick<PadQueue, 'onSongLanded'> };
}

/** All that a downloaded file sets off: in this order, each of it also when another fails. */
export function composeLandedFiles(
  { log }: Pick<Launch, 'log'>,
  { downloads, playback, cloud, songs, playlists }: ConcernedAreas,
): void {
  const { onServiceFileComplete, onFileComplete } = downloads.manager;
  onServiceFileComplete(playback.takeServiceMusic);
  onFileComplete(playback.takeFile);
  onFileComplete(cloud.shapes.fileLanded);
  onFileComplete(songs.fullMixes.fileLanded);
  onFileComplete((fileId, landing) => {
    const songId = songs.arrive(fileId);
    if (songId === null) return;
    afterLanding(() => playlists.pads.onSongLanded(songId));
    afterLanding(() => songs.fullMixes.songLanded(songId, fileId, landing));
  });
  // The song's first arrangement is there before its slides are.
  onFileComplete(songs.convert);
  onFileComplete(playback.takeSlides);

  /** In a turn of its own. */
  function afterLanding(run: () => void): void {
    setImmediate(() => {
      try {
        run();
      } catch (failure) {
        log.error('downloads.listener.failed', { channel: 'song-landed', reason: reasonOf(failure) });
      }
    });
  }
}
