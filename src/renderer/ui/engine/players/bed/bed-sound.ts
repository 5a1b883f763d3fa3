import { clampLevel } from '../../../../../shared/values/clamp-level';
import type { MainOutput } from '../../bus/channel-map';
import type { OutputBus } from '../../bus/output-bus';
import { createSplitTrackGraph } from '../../bus/split-track-graph';
import { rampGain, SOFT_EDGE_SEC } from '../../media/ramp-gain';
import type { LevelFader } from '../protocol';

/**
 * The way of a bed's elements to the window's bus. Whoever moves its level has a gain of their own, so that a seam, the
 * operator, the layer's fades and a pause never undo one another.
 */
export interface BedSound {
  readonly fader: LevelFader;
  /** Answers the element's own share of the bed, for the seams. */
  addElement(element: HTMLMediaElement, share: 0 | 1): AudioParam;
  /** Both without a click. */
  begin(): void;
  end(): void;
  fade(to: 0 | 1, seconds: number, delaySec: number): void;
  setPlacement(placement: MainOutput): void;
  close(): void;
}

export function createBedSound(
  audioContext: AudioContext,
  bus: Pick<OutputBus, 'input'>,
  { level: initialLevel, placement }: { readonly level: number; readonly placement: MainOutput },
): BedSound {
  let level = clampLevel(initialLevel);
  const input = new GainNode(audioContext);
  const levelGain = new GainNode(audioContext, { gain: level });
  const fadeGain = new GainNode(audioContext);
  const edgeGain = new GainNode(audioContext, { gain: 0 });
  const graph = createSplitTrackGraph(audioContext, input, { leftVolume: 1, rightVolume: 1, placement });
  graph.output.connect(levelGain).connect(fadeGain).connect(edgeGain).connect(bus.input);

  return {
    fader: {
      level: () => level,
      setLevel(next) {
        level = clampLevel(next);
        rampGain(audioContext, levelGain.gain, level, SOFT_EDGE_SEC);
      },
    },
    addElement(element, share) {
      const own = new GainNode(audioContext, { gain: share });
      audioContext.createMediaElementSource(element).connect(own).connect(input);
      return own.gain;
    },
    begin: () => rampGain(audioContext, edgeGain.gain, 1, SOFT_EDGE_SEC, audioContext.baseLatency),
    end: () => rampGain(audioContext, edgeGain.gain, 0, SOFT_EDGE_SEC),
    fade: (to, seconds, delaySec) => rampGain(audioContext, fadeGain.gain, to, seconds, delaySec),
    setPlacement: graph.setPlacement,
    close() {
      graph.disconnect();
      for (const node of [levelGain, fadeGain, edgeGain]) node.disconnect();
    },
  };
}
