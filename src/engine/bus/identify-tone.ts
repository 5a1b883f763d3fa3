import { type Log, reasonOf, silentLog } from '../../shared/log';
import { identifyToneBuffer } from './identify-tone-buffer';
import { outputsOf } from './output-device';
import type { WindowOutputs } from './window-outputs';

/** Plays a short burst of noise on one output of the device, so that somebody can hear where that output leads. */
export interface IdentifyTone {
  /** Answers as the tone starts. Outputs count from 1; a tone never sounds into a session. */
  play(output: number, state: { readonly sessionOpen: boolean }): Promise<IdentifyToneAnswer>;
}

/** "busy" while an earlier tone sounds, "refused" while a session is open. */
export type IdentifyToneAnswer = 'played' | 'busy' | 'refused' | 'unavailable';

/** Opening the outputs restarts the graph's sound: a tone that began at once would lose its fade-in. */
const LEAD_SEC = 0.05;
/** How long the device may take to start, and how long a tone may sound when its end is never heard of. */
const GIVE_BACK_MS = 2000;

export interface IdentifyToneOptions {
  readonly context: AudioContext;
  readonly outputs: Pick<WindowOutputs, 'input' | 'opened' | 'open' | 'whenOpen'>;
  /** How many outputs the device has; those that the browser offers when absent. */
  readonly deviceOutputs?: () => number;
  readonly log?: Log;
}

export function createIdentifyTone(options: IdentifyToneOptions): IdentifyTone {
  const { context, outputs: way, deviceOutputs = () => outputsOf(context), log = silentLog } = options;
  let sounding = false;

  function startTone(output: number, channels: number) {
    const source = new AudioBufferSourceNode(context, { buffer: identifyToneBuffer(context, output, channels) });
    source.connect(way.input);
    source.start(context.currentTime + LEAD_SEC);
    // A device that is pulled out never tells the tone's end.
    const timer = setTimeout(finish, GIVE_BACK_MS);
    source.onended = finish;

    function finish() {
      clearTimeout(timer);
      source.onended = null;
      source.disconnect();
      sounding = false;
    }
  }

  return {
    async play(output, { sessionOpen }) {
      if (sounding) return 'busy';
      if (sessionOpen) return 'refused';
      sounding = true;
      let outputs = 0;
      try {
        if (way.opened !== deviceOutputs()) way.open(deviceOutputs());
        await way.whenOpen();
        outputs = way.opened;
        if (output < 1 || output > outputs) {
          sounding = false;
          log.warn('engine.identify-tone.unavailable', { output, outputs });
          return 'unavailable';
        }
        await startedWithin(context, GIVE_BACK_MS);
        startTone(output, outputs);
      } catch (failure) {
        sounding = false;
        log.warn('engine.identify-tone.unavailable', { output, outputs, reason: reasonOf(failure) });
        return 'unavailable';
      }
      log.event('engine.identify-tone.played', { output, outputs });
      return 'played';
    },
  };
}

/** Resolves once the graph's sound runs; a device that doesn't answer would leave `resume` waiting for ever. */
export async function startedWithin(context: Pick<AudioContext, 'resume'>, ms: number): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('the device did not start')), ms);
  });
  await Promise.race([context.resume(), late]).finally(() => clearTimeout(timer));
}
