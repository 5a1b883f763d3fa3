import { reasonOf } from '../../../../shared/log';
import { crossTo, fadeTo, SOFT_EDGE_SEC } from '../../../media/fade-to';
import { blendSeam, padLoop } from './pad-loop';
import { decodedFile } from './sound-file';
import { createSwell, type Swell } from './swell';

/** The sound of a song's Talk pads: one file at a time, lap after lap, under the song's master and a level of its own. */
export interface PadVoice {
  readonly isSounding: boolean;
  /** The sound that leads into a pad, which the pad's own level and fades leave alone. */
  readonly swell: Pick<Swell, 'start' | 'fade'>;
  /** Reads a file, once. Settles with null when it can be played, and else with the reason. */
  load(file: string): Promise<string | null>;
  /** Plays a file from its top, rising from silence; false while it can't be played. */
  begin(file: string, talkLevel: number, riseSec: number): boolean;
  /** Back to its full level from wherever it stands. */
  rise(seconds: number): void;
  /** To silence, where it ends unless it rises again before. */
  fall(seconds: number): void;
  setTalkLevel(level: number): void;
  /** Plays every file so many semitones higher, also the one that sounds. */
  transpose(semitones: number): void;
  setMaster(level: number): void;
  output(to: AudioNode): void;
  close(): void;
}

/** The audio thread may be a little behind the page's clock. */
const SETTLE_MS = 50;

/** Without a swell, pads come in all the same. */
export function createPadVoice(
  context: BaseAudioContext,
  output: AudioNode,
  swellSound: Promise<AudioBuffer> | null,
): PadVoice {
  const talk = new GainNode(context);
  const share = new GainNode(context, { gain: 0 });
  const master = new GainNode(context);
  talk.connect(share).connect(master).connect(output);
  const swell = createSwell(context, master, swellSound);
  const loading = new Map<string, Promise<string | null>>();
  const pads = new Map<string, LoopedPad>();
  let source: AudioBufferSourceNode | null = null;
  let ending: ReturnType<typeof setTimeout>;
  let detune = 0;

  async function read(file: string): Promise<string | null> {
    try {
      pads.set(file, looped(await decodedFile(context, file)));
      return null;
    } catch (failure) {
      return reasonOf(failure);
    }
  }

  function halt() {
    clearTimeout(ending);
    source?.stop();
    source?.disconnect();
    source = null;
  }

  return {
    get isSounding() {
      return source !== null;
    },
    swell,
    load(file) {
      const reading = loading.get(file) ?? read(file);
      loading.set(file, reading);
      return reading;
    },
    begin(file, talkLevel, riseSec) {
      const pad = pads.get(file);
      if (!pad) return false;
      halt();
      source = new AudioBufferSourceNode(context, { ...pad, loop: true, detune });
      source.connect(talk);
      fadeTo(context, talk.gain, talkLevel, 0);
      fadeTo(context, share.gain, 0, 0);
      crossTo(context, share.gain, 1, riseSec);
      source.start();
      return true;
    },
    rise(seconds) {
      clearTimeout(ending);
      crossTo(context, share.gain, 1, seconds);
    },
    fall(seconds) {
      clearTimeout(ending);
      crossTo(context, share.gain, 0, seconds);
      ending = setTimeout(halt, seconds * 1000 + SETTLE_MS);
    },
    setTalkLevel: (level) => fadeTo(context, talk.gain, level, SOFT_EDGE_SEC),
    transpose(semitones) {
      detune = 100 * semitones;
      if (source) source.detune.value = detune;
    },
    setMaster: (level) => fadeTo(context, master.gain, level, SOFT_EDGE_SEC),
    output(to) {
      master.disconnect();
      master.connect(to);
    },
    close() {
      halt();
      swell.stop();
      master.disconnect();
      pads.clear();
    },
  };
}

type LoopedPad = Required<Pick<AudioBufferSourceOptions, 'buffer' | 'loopStart' | 'loopEnd'>>;

function looped(buffer: AudioBuffer): LoopedPad {
  const { length, sampleRate, numberOfChannels } = buffer;
  const loop = padLoop(length, sampleRate);
  for (let channel = 0; channel < numberOfChannels; channel += 1) blendSeam(buffer.getChannelData(channel), loop);
  return { buffer, loopStart: loop.start / sampleRate, loopEnd: loop.end / sampleRate };
}
