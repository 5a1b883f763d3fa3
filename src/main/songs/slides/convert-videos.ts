import { type Log, reasonOf } from '../../../shared/log';
import { describeDropped } from '../../../shared/songs/upgrade/carried-settings';
import type { ConversionReason, SongPlaces } from './place-songs';

/** Puts a song in the place of the video that a slide plays of it; answers whether it did. A slide that can't be one stays. */
export type ConvertVideo = (
  slideId: string,
  packageFileId: string,
  reason: ConversionReason,
  arrangement: () => string | null,
  atSec: number,
) => boolean;

export function createVideoConversion({
  convertToSong,
  log,
}: Pick<SongPlaces, 'convertToSong'> & { readonly log: Log }): ConvertVideo {
  return (slideId, packageFileId, reason, arrangement, atSec) => {
    try {
      const carried = convertToSong(slideId, packageFileId, reason, arrangement, atSec);
      if (!carried) return false;
      const dropped = carried.dropped.map(describeDropped).join(', ');
      log.event('playlists.video-to-song', { slideId, packageFileId, reason, dropped });
      return true;
    } catch (failure) {
      log.warn('playlists.video-to-song.failed', { slideId, reason: reasonOf(failure) });
      return false;
    }
  };
}
