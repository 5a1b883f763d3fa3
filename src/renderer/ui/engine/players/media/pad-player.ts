import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { NotSeekable } from '../not-seekable';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createVideoSplitTrackPlayer } from './media-player';
import type { SoundPathOptions } from './sound-path';

/** Holds a musical pad, lap after lap, for as long as its slide is up. */
export function createPadPlayer(context: PlayerContext, slide: PreparedSlide, options: SoundPathOptions): SlidePlayer {
  const media = createVideoSplitTrackPlayer(context, slide, { kind: 'audio', ...options });
  // Its length is the slide's; the file's is only a lap's.
  const durationSec = slide.frameDuration || Number.POSITIVE_INFINITY;
  return {
    ...media,
    async seek() {
      throw new NotSeekable('PadPlayer');
    },
    time: () => ({ ...media.time(), durationSec }),
  };
}
