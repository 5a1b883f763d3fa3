import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createOutputBus } from '../../bus/output-bus';
import { createEachFrame } from '../../media/each-frame';
import { recordSound } from '../../testing/record-sound';
import type { EngineHost, PlayerContext, SlidePlayer } from '../protocol';

export const audioContext = new AudioContext();
const eachFrame = createEachFrame(window);

/** A black slot that fills the page, with the window's sound at hand. */
export function openSlot(host: Partial<EngineHost> = {}) {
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
    eachFrame,
  };
  return { context, container, log, output: bus.pauseFadeGain, record: () => recordSound(bus.pauseFadeGain) };
}

/** All that the player says, in order. */
export function eventsOf(player: SlidePlayer): unknown[] {
  const events: unknown[] = [];
  player.on('ended', () => events.push('ended'));
  player.on('error', (message) => events.push(message));
  player.on('stalled', (buffering) => events.push({ buffering }));
  player.on('firstFrame', (size) => events.push(size));
  return events;
}

/** The address of a file in the page's folder, as of one on disk; `location.origin` has it as a stream. */
export async function onDisk(name: string): Promise<string> {
  return URL.createObjectURL(await (await fetch(name)).blob());
}

/** The largest step from one sample to the next, which is heard as a click. */
export function clickOf(samples: Float32Array): number {
  return samples.reduce((most, sample, at) => Math.max(most, Math.abs(sample - (samples[at - 1] ?? sample))), 0);
}

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
