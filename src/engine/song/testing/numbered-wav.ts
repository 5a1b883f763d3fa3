import type { ByteSource } from '../../../shared/stem-audio/byte-source';

/** A frame's number is its sample, in these parts of full scale. */
export const NUMBER_SCALE = 2 ** 24;

const HEADER = 44;
const SAMPLE_BYTES = Float32Array.BYTES_PER_ELEMENT;

/** The bytes of a mono WAV file whose every frame holds its own number, made as they are read: the header by itself. */
export function numberedWav(frames: number, sampleRate: number): ByteSource {
  const header = headerOf(frames, sampleRate);
  const size = HEADER + frames * SAMPLE_BYTES;
  return {
    size,
    async read(offset, length) {
      const end = Math.min(size, offset + length);
      if (offset < HEADER) return header.slice(offset, Math.min(end, HEADER));
      const first = Math.floor((offset - HEADER) / SAMPLE_BYTES);
      const count = Math.ceil((end - HEADER) / SAMPLE_BYTES) - first;
      const samples = Float32Array.from({ length: count }, (_, index) => (first + index) / NUMBER_SCALE);
      const from = offset - HEADER - first * SAMPLE_BYTES;
      return new Uint8Array(samples.buffer).subarray(from, from + end - offset);
    },
  };
}

function headerOf(frames: number, sampleRate: number): Uint8Array {
  const header = new Uint8Array(HEADER);
  const view = new DataView(header.buffer);
  const text = (at: number, word: string) => header.set(new TextEncoder().encode(word), at);
  text(0, 'RIFF');
  view.setUint32(4, HEADER - 8 + frames * SAMPLE_BYTES, true);
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  const isFloat = 3;
  view.setUint16(20, isFloat, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * SAMPLE_BYTES, true);
  view.setUint16(32, SAMPLE_BYTES, true);
  view.setUint16(34, 8 * SAMPLE_BYTES, true);
  text(36, 'data');
  view.setUint32(40, frames * SAMPLE_BYTES, true);
  return header;
}
