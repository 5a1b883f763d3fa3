import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { PitchEngine } from '../../pitch/pitch-engine';
import { NotSeekable } from '../not-seekable';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createVideoSplitTrackPlayer } from './media-player';

/** Holds a musical pad, lap after lap, for as long as its slide is up. */
export function createPadPlayer(context: PlayerContext, slide: PreparedSlide, pitchEngine: PitchEngine): SlidePlayer {
  const media = createVideoSplitTrackPlayer(context, slide, { kind: 'audio', pitchEngine });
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
