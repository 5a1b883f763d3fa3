import type { PlayableSlide } from '../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import type { PitchEngine, TunedPitchNode } from '../../../pitch/pitch-engine';
import type { EngineHost, SlidePlayer } from '../../protocol';
import { audioContext, eventsOf, openSlot, wait } from '../../testing/slot';
import { createVideoSplitTrackPlayer } from '../media-player';

export { silentLog } from '../../../../shared/log';
export { measureLevels } from '../../../testing/measure-levels';
export { clickOf, onDisk, wait } from '../../testing/slot';
export { createLoopController } from '../loop-controller';

export interface MediaPageOptions {
  readonly pitchEngine?: PitchEngine;
  readonly kind?: 'video' | 'audio';
  readonly host?: Partial<EngineHost>;
  readonly preload?: boolean;
}

/** Has the page's folder answer for media on disk, as the application's windows do. */
export function openOwnAddresses() {
  const own = Object.getOwnPropertyDescriptor(HTMLMediaElement.prototype, 'src');
  Object.defineProperty(HTMLMediaElement.prototype, 'src', {
    ...own,
    set(this: HTMLMediaElement, address: string) {
      own?.set?.call(this, address.replace('qxmedia://play/', `${location.origin}/`));
    },
  });
}

/** A player in a slot of its own, prepared, with the window's sound at hand. */
export async function openPlayer(slide: Partial<PlayableSlide>, options: MediaPageOptions = {}) {
  const { kind = 'audio', host, preload = true, pitchEngine = createGainPitch() } = options;
  const { context, container, log, output, record } = openSlot(host);
  const prepared = preparedSlide({ mediaType: kind, ...slide });
  const player = createVideoSplitTrackPlayer(context, prepared, { kind, pitchEngine });
  const events = eventsOf(player);
  await player.prepare(prepared, context);
  if (preload) await player.preload();
  return { player, container, log, events, output, record };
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

/** Settles once the player's media has come so far. */
export async function reach(player: SlidePlayer, sec: number): Promise<void> {
  while (player.time().currentSec < sec) await wait(5);
}

/** A pitch engine whose processors change the loudness: what is heard tells their key and tempo. */
export function createGainPitch() {
  const listeners = new Set<() => void>();
  const engine: PitchEngine & { fail(): void } = {
    failed: false,
    async ensureLoaded() {
      await wait(20);
    },
    rubberBandFor: async () => null,
    onFailed(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    createPitchNode(_context, keyOffset, rate) {
      const node = new GainNode(audioContext, { gain: 0.5 + keyOffset / 10 });
      const processor: TunedPitchNode = {
        node,
        ready: Promise.resolve(),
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
