import { createSplitTrackGraph, type SplitTrackGraph } from '../../bus/split-track-graph';
import { endSoftly } from '../../media/end-softly';
import { fadeTo, SOFT_EDGE_SEC, takeOver } from '../../media/fade-to';
import { createLevelFader, type LevelFader } from '../../media/level-fader';
import { soundOf } from './sounding-elements';

/**
 * The way of a player's media elements to the window's bus. A seam, the player's level, a crossfade and the player's
 * pauses have a gain each, so that none ever undoes another.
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
  /** The same in the moment in which another sound ends, so that there is no hole between the two. */
  takeOver(): void;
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

/** An element is heard up to so long after it has said that it plays. */
const ELEMENT_LATE_SEC = 0.013;

export function createMediaSound(
  audioContext: AudioContext,
  { level, leftVolume = 1, rightVolume = 1, output }: MediaSoundOptions,
): MediaSound {
  const input = new GainNode(audioContext);
  const fader = createLevelFader(audioContext, { level, isSounding: () => isOpen });
  const edgeGain = new GainNode(audioContext, { gain: 0 });
  const graph = createSplitTrackGraph(audioContext, input, { leftVolume, rightVolume, placement: 'stereo' });
  graph.output.connect(fader.input);
  fader.output.connect(edgeGain).connect(output);
  let isOpen = false;
  let callOffEnd: () => void = () => undefined;

  function open(seconds: number, delaySec?: number) {
    isOpen = true;
    fadeTo(audioContext, edgeGain.gain, 1, seconds, delaySec);
  }

  return {
    fader,
    graph,
    addElement(element, share) {
      const own = new GainNode(audioContext, { gain: share });
      soundOf(element)?.connect(own).connect(input);
      return own.gain;
    },
    beginAtOnce: () => open(0),
    begin: (delaySec) => open(SOFT_EDGE_SEC, delaySec),
    takeOver() {
      isOpen = true;
      takeOver(audioContext, edgeGain.gain, ELEMENT_LATE_SEC);
    },
    end(silent) {
      callOffEnd();
      callOffEnd = endSoftly(audioContext, edgeGain.gain, () => {
        isOpen = false;
        silent();
      });
    },
    callOffEnd: () => callOffEnd(),
    close() {
      graph.disconnect();
      for (const node of [fader.input, fader.output, edgeGain]) node.disconnect();
    },
  };
}
