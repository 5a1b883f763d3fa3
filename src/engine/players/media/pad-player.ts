import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { PitchEngine } from '../../pitch/pitch-engine';
import { NotSeekable } from '../not-seekable';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createVideoSplitTrackPlayer } from './media-player';

/** Holds a musical pad, lap after lap, for as long as its slide is up. */
export function createPadPlayer(context: PlayerContext, slide: PreparedSlide, pitchEngine: PitchEngine): SlidePlayer {
  // What the operator sets for the vocals, the key or the tempo is meant for the slide that a pad crosses with.
  const { setSplitTrackVolumes, applyLiveKeyTempo, setPlaybackRate, ...media } = createVideoSplitTrackPlayer(
    context,
    slide,
    { kind: 'audio', pitchEngine },
  );
  media.on('error', () => {
    context.log.warn('engine.pad.load-failed', { slideId: slide.id, musicKey: slide.musicKey });
  });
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
