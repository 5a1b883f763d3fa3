import type { Log } from '../../shared/log';
import { type DeviceList, openFirstOutputs } from './output-device';
import { type SystemSound, systemSound } from './system-sound';

declare global {
  // Not among the compiler's own types yet.
  type AudioSink = string | { readonly type: 'none' };
  interface AudioContextOptions {
    readonly sinkId?: AudioSink;
  }
  interface AudioContext {
    readonly sinkId: AudioSink;
    setSinkId(sink: AudioSink): Promise<void>;
  }
}

/** Not every system tells of a device that has come. */
const LOOK_AGAIN_MS = 1000;

/**
 * Holds an audio graph on the first two outputs of the device that sounds by default: of a larger one, the system would play
 * its two channels on all outputs, the click too, or on none. When the last device goes, the graph runs on unheard until there
 * is one again; it would stand still, with all media that sounds into it, and the picture of a video too. Answers what ends it.
 */
export function holdDevice(
  context: AudioContext,
  log: Pick<Log, 'event' | 'warn'>,
  system: SystemSound = systemSound,
  list: DeviceList = navigator.mediaDevices,
): () => void {
  const ended = new AbortController();
  let isHeard = true;
  let looking: ReturnType<typeof setTimeout>;

  async function hasDevice(): Promise<boolean> {
    return (await list.enumerateDevices()).some(({ kind }) => kind === 'audiooutput');
  }

  async function begin() {
    // A graph that begins without a device would never take one.
    if (await hasDevice()) await takeDevice();
    else await loseDevice();
  }

  async function failed() {
    // A device that was named has gone while there is another one.
    if (isHeard && context.sinkId !== '' && (await hasDevice())) {
      await context
        .setSinkId('')
        .then(() => context.resume())
        .catch(loseDevice);
      await takeDevice();
    } else await loseDevice();
  }

  async function takeDevice() {
    const { deviceId = '' } = (await openFirstOutputs(2, system, list)) ?? {};
    if (!isHeard || ended.signal.aborted || context.sinkId === deviceId) return;
    // The graph learns of a new device a little later than the page, and is told to take it again then.
    await context.setSinkId(deviceId).catch(() => context.setSinkId('').catch(loseDevice));
  }

  async function loseDevice() {
    if (!isHeard || ended.signal.aborted) return;
    isHeard = false;
    log.warn('engine.audio-device.lost', {});
    looking = setTimeout(findDevice, LOOK_AGAIN_MS);
    try {
      await context.setSinkId({ type: 'none' });
      await context.resume();
    } catch {
      // Only a graph that is closed meanwhile refuses, and has no use for it.
    }
  }

  async function findDevice() {
    const found = await hasDevice();
    if (ended.signal.aborted) return;
    if (!found) {
      looking = setTimeout(findDevice, LOOK_AGAIN_MS);
      return;
    }
    isHeard = true;
    log.event('engine.audio-device.back', {});
    await takeDevice();
  }

  context.addEventListener('error', failed, { signal: ended.signal });
  list.addEventListener('devicechange', takeDevice);
  const unfollow = system.onChange(takeDevice);
  void begin();
  return () => {
    ended.abort();
    unfollow();
    list.removeEventListener('devicechange', takeDevice);
    clearTimeout(looking);
  };
}
