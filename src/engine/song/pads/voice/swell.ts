import { reasonOf } from '../../../../shared/log';
import { crossTo } from '../../../media/fade-to';
import { decodedFile } from './sound-file';

/** A sound that swells up to the bar line at which a Talk pad takes over. */
export interface Swell {
  /**
   * Plays it in so many seconds, or from within when that is below 0. Answers "reading" while it can't yet, and the reason
   * when it never will.
   */
  start(inSec: number): SwellStart;
  fade(seconds: number): void;
  stop(): void;
}

export type SwellStart = 'started' | 'reading' | { readonly unread: string };

const decoded = new WeakMap<BaseAudioContext, Map<string, Promise<AudioBuffer>>>();

/** The sound at an address, read once for all songs of an audio graph. */
export function swellIn(context: BaseAudioContext, url: string): Promise<AudioBuffer> {
  const sounds = decoded.get(context) ?? new Map<string, Promise<AudioBuffer>>();
  decoded.set(context, sounds);
  const sound = sounds.get(url) ?? decodedFile(context, url);
  sounds.set(url, sound);
  return sound;
}

export function createSwell(context: BaseAudioContext, output: AudioNode, reading: Promise<AudioBuffer> | null): Swell {
  let sound: AudioBuffer | SwellStart = reading ? 'reading' : { unread: 'no swell was given' };
  let playing: { readonly source: AudioBufferSourceNode; readonly gain: GainNode } | null = null;
  reading?.then(
    (buffer) => {
      sound = buffer;
    },
    (failure: unknown) => {
      sound = { unread: reasonOf(failure) };
    },
  );

  function stop() {
    playing?.source.stop();
    playing?.gain.disconnect();
    playing = null;
  }

  return {
    start(inSec) {
      if (!(sound instanceof AudioBuffer)) return sound;
      const offsetSec = Math.max(0, -inSec);
      if (offsetSec >= sound.duration) return 'started';
      stop();
      const source = new AudioBufferSourceNode(context, { buffer: sound });
      const gain = new GainNode(context);
      source.connect(gain).connect(output);
      source.start(context.currentTime + Math.max(0, inSec), offsetSec);
      source.onended = () => gain.disconnect();
      playing = { source, gain };
      return 'started';
    },
    fade(seconds) {
      if (!playing) return;
      const { source, gain } = playing;
      playing = null;
      crossTo(context, gain.gain, 0, seconds);
      source.stop(context.currentTime + seconds + 0.1);
    },
    stop,
  };
}
