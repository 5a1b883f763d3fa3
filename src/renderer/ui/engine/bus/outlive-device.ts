import type { Log } from '../../../../shared/log';
import type { DeviceList } from './output-device';

declare global {
  interface AudioContext {
    /** Not among the compiler's own types yet. */
    setSinkId(sink: string | { readonly type: 'none' }): Promise<void>;
  }
}

/** Not every system tells of a device that has come. */
const LOOK_AGAIN_MS = 1000;

/**
 * Keeps an audio graph running when its last device goes. It would stand still, with all media that sounds into it, and
 * the picture of a video too; so it runs on unheard, and is heard again once there is a device. Answers what ends it.
 */
export function outliveDevice(
  context: AudioContext,
  log: Pick<Log, 'event' | 'warn'>,
  list: Pick<DeviceList, 'enumerateDevices'> = navigator.mediaDevices,
): () => void {
  const ended = new AbortController();
  let isHeard = true;
  let looking: ReturnType<typeof setTimeout>;

  async function hasDevice(): Promise<boolean> {
    return (await list.enumerateDevices()).some(({ kind }) => kind === 'audiooutput');
  }

  async function begin() {
    // A graph that begins without a device would never take one.
    if (!(await hasDevice())) await loseDevice();
  }

  async function loseDevice() {
    if (!isHeard || ended.signal.aborted) return;
    isHeard = false;
    log.warn('engine.audio-device.lost');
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
    log.event('engine.audio-device.back');
    await context.setSinkId('').catch(loseDevice);
  }

  context.addEventListener('error', loseDevice, { signal: ended.signal });
  void begin();
  return () => {
    ended.abort();
    clearTimeout(looking);
  };
}
