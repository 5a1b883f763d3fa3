import { createSplitTrackGraph, type SplitTrackGraph } from '../../bus/split-track-graph';
import { endSoftly } from '../../media/end-softly';
import { createLevelFader, type LevelFader } from '../../media/level-fader';
import type { PlayerContext } from '../protocol';

/** The way of a song's sound to the window's bus, under the slide's level. */
export interface SongOutput {
  readonly fader: LevelFader;
  /** Where a song lands that plays in stereo: as the main's other sounds do. */
  readonly main: AudioNode;
  /** Where a song lands that lies on the device's outputs by itself. */
  readonly placed: AudioNode;
  readonly setPlacement: SplitTrackGraph['setPlacement'];
  /** The sound goes first, then `silent` is called: the key stage plays on for a moment after its song has stopped. */
  close(silent: () => void): void;
}

export function createSongOutput(
  { audioContext, bus }: Pick<PlayerContext, 'audioContext' | 'bus'>,
  sound: Parameters<typeof createLevelFader>[1],
): SongOutput {
  const main = new GainNode(audioContext);
  const placement = createSplitTrackGraph(audioContext, main, {
    leftVolume: 1,
    rightVolume: 1,
    placement: 'stereo',
  });
  const fader = createLevelFader(audioContext, sound);
  placement.output.connect(fader.input);
  // A crossfade may still move the fader's own gains when the song ends.
  const endGain = new GainNode(audioContext);
  fader.output.connect(endGain).connect(bus.masterGain);
  return {
    fader,
    main,
    placed: fader.input,
    setPlacement: placement.setPlacement,
    close(silent) {
      endSoftly(audioContext, endGain.gain, () => {
        silent();
        placement.disconnect();
        for (const node of [fader.input, fader.output, endGain]) node.disconnect();
      });
    },
  };
}
