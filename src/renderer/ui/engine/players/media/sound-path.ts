import { reasonOf } from '../../../../../shared/log';
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { fadeShareAt } from '../../../../../shared/timing/crossfade-timing';
import { clampLevel } from '../../../../../shared/values/clamp-level';
import type { SoundPlacement } from '../../bus/channel-map';
import { createSplitTrackGraph, needsAudioGraph, type SplitTrackGraph } from '../../bus/split-track-graph';
import { rampGain, SOFT_EDGE_SEC } from '../../media/ramp-gain';
import type { EachFrame } from '../../stack/each-frame';
import type { LevelFader, PlayerContext } from '../protocol';
import { createKeyTempo, type PitchEngine } from './key-tempo';

/**
 * A slide's sound on its way from the media elements to the window's bus. All laps of a loop share one way: a seam moves
 * nothing but each lap's share, under whatever level, key and placement the slide has.
 */
export interface SoundPath {
  /** The slide's own level. */
  readonly fader: LevelFader;
  addElement(element: HTMLMediaElement, share: number): LapSound;
  /** Settles once the slide sounds in its key. */
  prepare(): Promise<void>;
  /** Brings the whole sound in or out from wherever it stands; the fader stays where it is. */
  fade(to: 0 | 1, seconds: number, delaySec?: number): void;
  setPlacement(placement: SoundPlacement): void;
  setSplitTrackVolumes(left: number, right: number): void;
  setKeyTempo(keyOffset: number, rate: number): void;
  /** The tempo alone. */
  setRate(rate: number): void;
  setRateTrim(factor: number): void;
  close(): void;
}

/** How much of the slide's level one of its elements has. */
export interface LapSound {
  setShare(share: number): void;
}

export interface SoundPathOptions {
  readonly pitchEngine: PitchEngine;
  readonly placement?: SoundPlacement;
  /** Has every slide ready for whatever the operator may change of its sound. */
  readonly forceGraph?: boolean;
}

const BOTH_SUMMED: SoundPlacement = { main: 'mono', splitTrack: 'mono' };

interface Voice {
  readonly element: HTMLMediaElement;
  readonly gain: GainNode;
  share: number;
}

export function createSoundPath(
  slide: PreparedSlide,
  { audioContext, bus, log, host }: PlayerContext,
  { pitchEngine, placement: placements = BOTH_SUMMED, forceGraph = false }: SoundPathOptions,
  eachFrame: EachFrame,
): SoundPath {
  const keyTempo = createKeyTempo(slide, audioContext, pitchEngine);
  const voices: Voice[] = [];
  // They move from the start, so that a graph opened in mid-fade takes over where the sound is.
  const input = new GainNode(audioContext);
  const levelGain = new GainNode(audioContext, { gain: clampLevel(slide.volume) });
  const fadeGain = new GainNode(audioContext, { gain: 0 });
  let graph: SplitTrackGraph | null = null;

  let placement = placementOf(placements);
  let [leftVolume, rightVolume] = slide.splitTrack ? [slide.leftVolume, slide.rightVolume] : [1, 1];
  let level = clampLevel(slide.volume);
  let faded = 0;
  let stopFade: () => void = () => undefined;

  function placementOf({ main, splitTrack }: SoundPlacement) {
    return slide.splitTrack ? splitTrack : main;
  }

  /** Once an element's sound is taken into a graph it can't leave it again: a plain slide stays out. */
  async function openGraph() {
    const { keyOffset, rate } = keyTempo;
    const needed = needsAudioGraph({ force: forceGraph, splitTrack: slide.splitTrack, placement, keyOffset, rate });
    // Nobody hears a muted window: it is spared the work.
    if (graph || host.muted || !needed) return;
    try {
      graph = createSplitTrackGraph(audioContext, input, { leftVolume, rightVolume, placement });
      graph.output.connect(levelGain).connect(fadeGain).connect(bus.input);
      voices.forEach(enterGraph);
    } catch (failure) {
      graph = null;
      log.warn('engine.audio-graph.failed', { reason: reasonOf(failure), slideId: slide.id });
      return;
    }
    await keyTempo.shift(graph);
  }

  function enterGraph({ element, gain }: Voice) {
    audioContext.createMediaElementSource(element).connect(gain).connect(input);
    element.volume = 1;
  }

  function writeVolume({ element, share }: Voice) {
    if (!graph) element.volume = clampLevel(share * level * faded);
  }

  return {
    fader: {
      level: () => level,
      setLevel(next) {
        level = clampLevel(next);
        rampGain(audioContext, levelGain.gain, level, SOFT_EDGE_SEC);
        voices.forEach(writeVolume);
      },
    },
    addElement(element, share) {
      const voice: Voice = { element, gain: new GainNode(audioContext, { gain: share }), share };
      voices.push(voice);
      keyTempo.addElement(element);
      element.muted = host.muted;
      if (graph) enterGraph(voice);
      else writeVolume(voice);
      return {
        setShare(next) {
          voice.share = next;
          rampGain(audioContext, voice.gain.gain, next, SOFT_EDGE_SEC);
          writeVolume(voice);
        },
      };
    },
    prepare: openGraph,
    fade(to, seconds, delaySec = 0) {
      rampGain(audioContext, fadeGain.gain, to, seconds, delaySec);
      stopFade();
      const from = faded;
      stopFade = eachFrame((elapsedMs) => {
        const run = fadeShareAt(elapsedMs / 1000, seconds, delaySec);
        faded = from + (to - from) * run;
        voices.forEach(writeVolume);
        return run < 1;
      });
    },
    setPlacement(next) {
      placement = placementOf(next);
      graph?.setPlacement(placement);
      void openGraph();
    },
    setSplitTrackVolumes(left, right) {
      [leftVolume, rightVolume] = [clampLevel(left), clampLevel(right)];
      graph?.setLevels(leftVolume, rightVolume);
    },
    setKeyTempo(keyOffset, rate) {
      keyTempo.set(keyOffset, rate);
      void openGraph();
    },
    setRate: (rate) => keyTempo.set(keyTempo.keyOffset, rate),
    setRateTrim: keyTempo.setRateTrim,
    close() {
      stopFade();
      keyTempo.close();
      graph?.disconnect();
      for (const node of [input, levelGain, fadeGain]) node.disconnect();
    },
  };
}
