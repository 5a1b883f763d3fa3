import { viewOf } from '../bytes';

/** How the samples of a WAV file are stored. */
export interface WavFormat {
  readonly sampleRate: number;
  readonly channelCount: number;
  readonly encoding: 'int' | 'float';
  readonly bitsPerSample: number;
  /** Bytes from one frame to the next, every channel together. */
  readonly blockAlign: number;
}

/**
 * The first `frames` frames of `bytes`, one array a channel. The bytes begin with a frame and hold at least as many as
 * are asked for. Nothing is clamped: float samples beyond 1 stay.
 */
export function wavFrames(wav: WavFormat, bytes: Uint8Array, frames: number) {
  const view = viewOf(bytes);
  const sampleAt = sampleReader(wav.encoding, wav.bitsPerSample);
  if (!sampleAt) throw new TypeError(`no WAV file stores ${wav.encoding} samples of ${wav.bitsPerSample} bits`);

  return Array.from({ length: wav.channelCount }, (_, channel) => {
    const samples = new Float32Array(frames);
    let at = (channel * wav.bitsPerSample) / 8;
    for (let frame = 0; frame < frames; frame += 1) {
      samples[frame] = sampleAt(view, at);
      at += wav.blockAlign;
    }
    return samples;
  });
}

type SampleReader = (view: DataView, at: number) => number;

const SAMPLE_READERS: Record<WavFormat['encoding'], Partial<Record<number, SampleReader>>> = {
  int: {
    16: (view, at) => view.getInt16(at, true) / 0x8000,
    24: (view, at) => (view.getInt16(at + 1, true) * 0x100 + view.getUint8(at)) / 0x800000,
    32: (view, at) => view.getInt32(at, true) / 0x80000000,
  },
  float: {
    32: (view, at) => view.getFloat32(at, true),
    64: (view, at) => view.getFloat64(at, true),
  },
};

/** Turns one stored sample into a number; none for a width that isn't read. */
export function sampleReader(encoding: WavFormat['encoding'], bitsPerSample: number): SampleReader | undefined {
  return SAMPLE_READERS[encoding][bitsPerSample];
}
