import type { PlayableSlide } from '../../../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { createRecordingLog } from '../../../../../../shared/testing/recording-log';
import { createOutputBus } from '../../../bus/output-bus';
import { recordSound } from '../../../testing/record-sound';

import type { EngineHost, PlayerContext, SlidePlayer } from '../../protocol';
import type { PitchEngine, TunablePitchNode } from '../key-tempo';
import { createVideoSplitTrackPlayer } from '../media-player';
import type { SoundPathOptions } from '../sound-path';

export { measureLevels } from '../../../testing/measure-levels';

const audioContext = new AudioContext();

export interface MediaPageOptions extends Partial<SoundPathOptions> {
  readonly kind?: 'video' | 'audio';
  readonly host?: Partial<EngineHost>;
  readonly preload?: boolean;
}

/** A player in a slot of its own, prepared, with the window's sound at hand. */
export async function openPlayer(slide: Partial<PlayableSlide>, options: MediaPageOptions = {}) {
  const { kind = 'audio', host, preload = true, ...sound } = options;
  const container = document.createElement('div');
  Object.assign(container.style, { position: 'absolute', inset: '0', background: 'black' });
  document.body.append(container);
  const bus = createOutputBus(audioContext);
  const log = createRecordingLog();
  const context: PlayerContext = {
    audioContext,
    bus,
    container,
    log,
    host: { role: 'output', muted: false, ccli: false, staticPreview: false, ...host },
    isTransitioning: () => false,
  };
  const prepared = preparedSlide({ mediaType: kind, ...slide });
  const player = createVideoSplitTrackPlayer(context, prepared, {
    kind,
    pitchEngine: createGainPitch(),
    placement: { main: 'stereo', splitTrack: 'stereo' },
    forceGraph: true,
    ...sound,
  });
  const events: unknown[] = [];
  player.on('ended', () => events.push('ended'));
  player.on('error', (message) => events.push(message));
  player.on('stalled', (buffering) => events.push({ buffering }));
  player.on('firstFrame', (size) => events.push(size));
  await player.prepare(prepared, context);
  if (preload) await player.preload();
  return { player, container, log, events, output: bus.pauseFadeGain, record: () => recordSound(bus.pauseFadeGain) };
}

/** The address of a file in the page's folder, as of one on disk; `location.origin` has it as a stream. */
export async function onDisk(name: string): Promise<string> {
  return URL.createObjectURL(await (await fetch(name)).blob());
}

/** Reads the sound of the clock files: how even it is, and where it went back to an earlier second of the file. */
export function clockOf(samples: Float32Array) {
  const { sampleRate } = audioContext;
  const step = Math.round(sampleRate / 50);
  const heard = samples.subarray(samples.findIndex((sample) => sample > 0.05) + step);
  const secondAt = (at: number) => ((heard[at] ?? 0) - 0.1) / 0.01;
  const seams: { from: number; to: number; lapSec: number }[] = [];
  let seamAt = 0;
  let quiet = 0;
  let longestQuiet = 0;
  for (let at = 0; at < heard.length; at += 1) {
    quiet = (heard[at] ?? 0) < 0.07 ? quiet + 1 : 0;
    longestQuiet = Math.max(longestQuiet, quiet);
    if (at - seamAt > 2 * step && secondAt(at) < secondAt(at - step) - 1) {
      seams.push({ from: secondAt(at - step), to: secondAt(at + step), lapSec: (at - seamAt) / sampleRate });
      seamAt = at;
    }
  }
  const loudest = heard.reduce((most, sample) => Math.max(most, sample), 0);
  return { quietMs: (longestQuiet / sampleRate) * 1000, loudest, seams };
}

/** The largest step from one sample to the next, which is heard as a click. */
export function clickOf(samples: Float32Array): number {
  return samples.reduce((most, sample, at) => Math.max(most, Math.abs(sample - (samples[at - 1] ?? sample))), 0);
}

/** Settles once the player's media has come so far. */
export async function reach(player: SlidePlayer, sec: number): Promise<void> {
  while (player.time().currentSec < sec) await wait(5);
}

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** A pitch engine whose processors change the loudness: what is heard tells their key and tempo. */
export function createGainPitch() {
  const listeners = new Set<() => void>();
  const engine: PitchEngine & { fail(): void } = {
    failed: false,
    ensureLoaded: () => wait(20),
    onFailed(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    createPitchNode(_context, keyOffset, rate) {
      const node = new GainNode(audioContext, { gain: 0.5 + keyOffset / 10 });
      const processor: TunablePitchNode = {
        node,
        retune(nextKey) {
          node.gain.value = 0.5 + nextKey / 10;
        },
        close: () => undefined,
      };
      return keyOffset === 0 && rate === 1 ? null : processor;
    },
    fail() {
      Object.assign(engine, { failed: true });
      for (const listener of listeners) listener();
    },
  };
  return engine;
}
