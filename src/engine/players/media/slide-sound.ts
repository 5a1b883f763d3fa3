import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { clampLevel } from '../../../shared/values/clamp-level';
import type { SoundPlacement } from '../../bus/channel-map';
import type { PitchEngine } from '../../pitch/pitch-engine';
import type { PlayerContext } from '../protocol';
import { createKeyTempo } from './key-tempo';
import { createMediaSound, type MediaSound } from './media-sound';

/**
 * A slide's sound, as the slide and the operator have it. All laps of a loop share it: a seam moves nothing but each lap's
 * own share, under whatever level, key and placement there is.
 */
export interface SlideSound extends Omit<MediaSound, 'graph'> {
  /** Settles once the slide sounds in its key. */
  prepare(): Promise<void>;
  /** After a move: what was on its way from the old place isn't heard any more. */
  beginElsewhere(): void;
  setPlacement(placement: SoundPlacement): void;
  setSplitTrackVolumes(left: number, right: number): void;
  setKeyTempo(keyOffset: number, rate: number): void;
  /** The tempo alone. */
  setRate(rate: number): void;
  setRateTrim(factor: number): void;
}

export function createSlideSound(
  slide: PreparedSlide,
  { audioContext, bus, host }: PlayerContext,
  pitchEngine: PitchEngine,
): SlideSound {
  const { volume: level, splitTrack, leftVolume, rightVolume } = slide;
  const split = splitTrack ? { leftVolume, rightVolume } : {};
  const { graph, ...sound } = createMediaSound(audioContext, { level, ...split, output: bus.input });
  const keyTempo = createKeyTempo(slide, audioContext, pitchEngine);

  return {
    ...sound,
    addElement(element, share) {
      keyTempo.addElement(element);
      return sound.addElement(element, share);
    },
    async prepare() {
      // Nobody hears a muted window: it is spared the work.
      if (!host.muted) await keyTempo.shift(graph);
    },
    beginElsewhere: () => sound.begin(keyTempo.delaySec),
    setPlacement: (placement) => graph.setPlacement(splitTrack ? placement.splitTrack : placement.main),
    setSplitTrackVolumes: (left, right) => graph.setLevels(clampLevel(left), clampLevel(right)),
    setKeyTempo: keyTempo.set,
    setRate: (rate) => keyTempo.set(keyTempo.keyOffset, rate),
    setRateTrim: keyTempo.setRateTrim,
    close() {
      keyTempo.close();
      sound.close();
    },
  };
}
