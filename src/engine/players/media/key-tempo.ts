import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { PLAYBACK_RATE_MAX, PLAYBACK_RATE_MIN } from '../../../shared/timing/key-tempo';
import { rateOf } from '../../../shared/timing/media-time';
import type { SplitTrackGraph } from '../../bus/split-track-graph';
import type { PitchEngine, TunedPitchNode } from '../../pitch/pitch-engine';

/** The key and tempo of one slide, for all elements that play it. */
export interface KeyTempo {
  readonly keyOffset: number;
  /** By so much the sound comes after its media. */
  readonly delaySec: number;
  addElement(element: HTMLMediaElement): void;
  /** Lets the slide's sound be shifted; settles once it is. */
  shift(graph: SplitTrackGraph): Promise<void>;
  set(keyOffset: number, rate: number): void;
  /** A small correction of the speed, which the pitch is too small to tell. */
  setRateTrim(factor: number): void;
  close(): void;
}

/** What a processor holds at most. */
const PROCESSOR_DELAY_SEC = 0.09;
/** By then, a sound that played already is heard through the processor that has joined it. */
const JOINED_WITHIN_MS = 150;

export function createKeyTempo(
  slide: Pick<PreparedSlide, 'keyOffset' | 'playbackRate'>,
  context: BaseAudioContext,
  engine: PitchEngine,
): KeyTempo {
  const elements = new Set<HTMLMediaElement>();
  let keyOffset = Math.trunc(slide.keyOffset ?? 0);
  let rate = rateOf(slide);
  let trim = 1;
  let graph: SplitTrackGraph | null = null;
  /** Takes part in the sound from `inserted` on. */
  let processor: TunedPitchNode | null = null;
  let inserted = false;
  /** Takes back what the tempo does to the pitch, as the elements do until then: either of them, never both. */
  let takesTempo = false;

  function runElements() {
    for (const element of elements) {
      element.playbackRate = rate * trim;
      // Media that is loaded anew begins at this one.
      element.defaultPlaybackRate = rate * trim;
      element.preservesPitch = !takesTempo;
    }
  }

  function retune() {
    runElements();
    processor?.retune(keyOffset, takesTempo ? rate : 1);
  }

  async function tune() {
    retune();
    if (processor || !graph || (keyOffset === 0 && rate === 1)) return;
    await engine.ensureLoaded(context);
    // Another change may have come and gone meanwhile; the latest one counts.
    if (processor || !graph || engine.failed) return;
    const plays = [...elements].some(({ paused }) => !paused);
    const made = engine.createPitchNode(context, keyOffset, rate, plays);
    processor = made;
    retune();
    await made?.ready;
    if (!made || processor !== made || !graph) return;
    graph.insertPitchNode(made);
    inserted = true;
    if (plays) await new Promise((resolve) => setTimeout(resolve, JOINED_WITHIN_MS));
    if (processor !== made) return;
    takesTempo = true;
    retune();
  }

  const unfollow = engine.onFailed(() => {
    if (inserted) graph?.removePitchNode();
    else processor?.close();
    processor = null;
    inserted = false;
    takesTempo = false;
    runElements();
  });

  return {
    get keyOffset() {
      return keyOffset;
    },
    get delaySec() {
      return inserted ? PROCESSOR_DELAY_SEC : 0;
    },
    addElement(element) {
      elements.add(element);
      runElements();
    },
    shift(built) {
      graph = built;
      return tune();
    },
    set(nextKeyOffset, nextRate) {
      keyOffset = Math.trunc(nextKeyOffset || 0);
      rate = withinReach(nextRate);
      void tune();
    },
    setRateTrim(factor) {
      trim = withinReach(factor);
      runElements();
    },
    close() {
      unfollow();
      if (!inserted) processor?.close();
      graph = null;
    },
  };
}

/** Nothing that comes in may stop the media or play it backwards. */
function withinReach(factor: number): number {
  if (!Number.isFinite(factor) || factor <= 0) return 1;
  return Math.min(PLAYBACK_RATE_MAX, Math.max(PLAYBACK_RATE_MIN, factor));
}
