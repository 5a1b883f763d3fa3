import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { createVarispeedKernel, KERNEL_HALF, KERNEL_TAPS, kernelTable } from '../deck/varispeed-kernel';
import type { Planes } from '../planes';
import { openStemFile } from '../stems/open-stem-file';
import type { CueSounds } from './cue-event';
import { PACK_WORDS } from './cue-words';

/** Reads the application's cue sounds once for each sample rate that a song is played at. */
export interface CueSoundLibrary {
  /** A file that failed isn't tried again. */
  at(sampleRate: number): Promise<CueSoundsRead>;
}

export interface CueSoundsRead {
  readonly sounds: CueSounds;
  /** The files that couldn't be read. */
  readonly unread: readonly string[];
}

/** Answers the bytes of a cue sound, such as "voice/Chorus.wav". */
export type OpenCueSound = (file: string) => Promise<ByteSource>;

const CLICK_FILES = { high: 'click-high.wav', low: 'click-low.wav' } as const;

/** Recorded speech seldom begins or ends at silence: it would click. */
const WORD_FADE_SEC = 0.005;

export function createCueSoundLibrary(open: OpenCueSound): CueSoundLibrary {
  const read = new Map<number, Promise<CueSoundsRead>>();
  return {
    at(sampleRate) {
      const reading = read.get(sampleRate) ?? loadCueSounds(open, sampleRate);
      read.set(sampleRate, reading);
      return reading;
    },
  };
}

export async function loadCueSounds(open: OpenCueSound, sampleRate: number): Promise<CueSoundsRead> {
  const unread: string[] = [];
  const read = (file: string) => readMono(open, file, sampleRate);
  const [clickHigh, clickLow, voice] = await Promise.all([
    read(CLICK_FILES.high),
    read(CLICK_FILES.low),
    Promise.all(PACK_WORDS.map((word) => read(wordFile(word)))),
  ]);
  if (!clickHigh) unread.push(CLICK_FILES.high);
  if (!clickLow) unread.push(CLICK_FILES.low);

  const words = new Map<string, Float32Array>();
  for (const [index, word] of PACK_WORDS.entries()) {
    const samples = voice[index];
    if (samples) words.set(word, withFadedEnds(samples, Math.trunc(WORD_FADE_SEC * sampleRate)));
    else unread.push(wordFile(word));
  }
  const none = new Float32Array();
  return { sounds: { sampleRate, clickHigh: clickHigh ?? none, clickLow: clickLow ?? none, words }, unread };
}

/** A file's sound in one channel, at another rate; null when it can't be read. */
export async function readMono(open: OpenCueSound, file: string, sampleRate: number): Promise<Float32Array | null> {
  try {
    const stem = await openStemFile(await open(file));
    try {
      return resample(average(await stem.read(0, stem.length)), sampleRate / stem.sampleRate);
    } finally {
      stem.close();
    }
  } catch {
    // The song plays without this sound; its name is in the list of those unread.
    return null;
  }
}

/** The same sound with `ratio` samples for each one. */
export function resample(samples: Float32Array, ratio: number): Float32Array {
  if (Math.abs(ratio - 1) <= 1e-9) return samples;
  const step = 1 / ratio;
  const kernel = createVarispeedKernel();
  kernel.use(kernelTable(step));
  // With silence round it, no tap ever reads outside: that would cost many times the time.
  const padded = new Float32Array(samples.length + 2 * KERNEL_TAPS);
  padded.set(samples, KERNEL_TAPS);
  const resampled = new Float32Array(Math.round(samples.length * ratio));
  for (let index = 0; index < resampled.length; index += 1) {
    const whole = Math.floor(index * step);
    const taps = kernel.at(index * step - whole);
    const first = whole - KERNEL_HALF + 1 + KERNEL_TAPS;
    let sum = 0;
    for (let tap = 0; tap < KERNEL_TAPS; tap += 1) sum += (taps[tap] ?? 0) * (padded[first + tap] ?? 0);
    resampled[index] = sum;
  }
  return resampled;
}

function wordFile(word: string): string {
  return `voice/${word}.wav`;
}

function average(channels: Planes): Float32Array {
  const mono = new Float32Array(channels[0]?.length ?? 0);
  for (const channel of channels) {
    for (let frame = 0; frame < mono.length; frame += 1) {
      mono[frame] = (mono[frame] ?? 0) + (channel[frame] ?? 0) / channels.length;
    }
  }
  return mono;
}

function withFadedEnds(samples: Float32Array, fadeFrames: number): Float32Array {
  const fade = Math.min(fadeFrames, Math.trunc(samples.length / 2));
  const faded = samples.slice();
  for (let frame = 0; frame < fade; frame += 1) {
    const last = faded.length - 1 - frame;
    faded[frame] = ((faded[frame] ?? 0) * frame) / fade;
    faded[last] = ((faded[last] ?? 0) * frame) / fade;
  }
  return faded;
}
