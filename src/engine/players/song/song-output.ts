import { createSplitTrackGraph, type SplitTrackGraph } from '../../bus/split-track-graph';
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
  close(): void;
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
  fader.output.connect(bus.masterGain);
  return {
    fader,
    main,
    placed: fader.input,
    setPlacement: placement.setPlacement,
    close() {
      placement.disconnect();
      for (const node of [fader.input, fader.output]) node.disconnect();
    },
  };
}
