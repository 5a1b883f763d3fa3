import { clampLevel } from '../../../../../shared/values/clamp-level';
import { createSplitTrackGraph, type SplitTrackGraph } from '../../bus/split-track-graph';
import { rampGain, SOFT_EDGE_SEC, setGain } from '../../media/ramp-gain';
import type { LevelFader } from '../protocol';
import { soundOf } from './sounding-elements';

/**
 * The way of a player's media elements to the window's bus. A seam, the player's level and its pauses have a gain each,
 * so that none ever undoes another.
 */
export interface MediaSound {
  readonly fader: LevelFader;
  /** Lays the two channels, and takes the processor of a key. */
  readonly graph: SplitTrackGraph;
  /** Answers the element's own share of the sound, for the seams. */
  addElement(element: HTMLMediaElement, share: number): AudioParam;
  /** A file's own beginning is to sound as recorded. */
  beginAtOnce(): void;
  /** Anywhere else, the sound would begin with a click. */
  begin(delaySec?: number): void;
  /** The sound goes first, then `silent` is called: an element that stops in mid-sound clicks. */
  end(silent: () => void): void;
  /** An end that is under way isn't followed by its silence. */
  callOffEnd(): void;
  close(): void;
}

export interface MediaSoundOptions {
  readonly level: number;
  readonly leftVolume?: number;
  readonly rightVolume?: number;
  readonly output: AudioNode;
}

export function createMediaSound(
  audioContext: AudioContext,
  { level: initialLevel, leftVolume = 1, rightVolume = 1, output }: MediaSoundOptions,
): MediaSound {
  let level = clampLevel(initialLevel);
  const input = new GainNode(audioContext);
  const levelGain = new GainNode(audioContext, { gain: level });
  const edgeGain = new GainNode(audioContext, { gain: 0 });
  const graph = createSplitTrackGraph(audioContext, input, { leftVolume, rightVolume, placement: 'stereo' });
  graph.output.connect(levelGain).connect(edgeGain).connect(output);
  let silencing: ReturnType<typeof setTimeout>;

  return {
    fader: {
      level: () => level,
      setLevel(next) {
        // The session repeats it with every state.
        if (clampLevel(next) === level) return;
        level = clampLevel(next);
        rampGain(audioContext, levelGain.gain, level, SOFT_EDGE_SEC);
      },
    },
    graph,
    addElement(element, share) {
      const own = new GainNode(audioContext, { gain: share });
      soundOf(element)?.connect(own).connect(input);
      return own.gain;
    },
    beginAtOnce: () => setGain(audioContext, edgeGain.gain, 1),
    begin: (delaySec = 0) =>
      rampGain(audioContext, edgeGain.gain, 1, SOFT_EDGE_SEC, audioContext.baseLatency + delaySec),
    end(silent) {
      rampGain(audioContext, edgeGain.gain, 0, SOFT_EDGE_SEC);
      clearTimeout(silencing);
      // The audio thread works ahead by a buffer, and may have just begun one.
      silencing = setTimeout(silent, (SOFT_EDGE_SEC + 2 * audioContext.baseLatency) * 1000);
    },
    callOffEnd: () => clearTimeout(silencing),
    close() {
      graph.disconnect();
      for (const node of [levelGain, edgeGain]) node.disconnect();
    },
  };
}
