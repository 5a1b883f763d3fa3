import { type ByteSource, StemFileError } from '../byte-source';
import { textAt, viewOf } from '../bytes';
import { sampleReader, type WavFormat } from './wav-frames';

/** Where the samples of a WAV file lie, and how they are stored: any run of frames is one range of bytes. */
export interface WavAudio extends WavFormat {
  /** The file offset of the first sample. */
  readonly dataOffset: number;
  /** The recording's length in whole frames. */
  readonly length: number;
}

const FORMAT_PCM = 1;
const FORMAT_FLOAT = 3;
/** Defers to the format tag that begins the sub-format. */
const FORMAT_EXTENSIBLE = 0xfffe;

/** Read at each chunk's header: more than any format chunk needs. */
const HEADER_READ = 4096;

/** No recording has as many; a preallocated file of zeros would read as millions of empty ones. */
const MOST_CHUNKS = 1000;

/** The facts of a WAV file. Rejects with a `StemFileError`, or with the source's own failure. */
export async function readWavAudio(source: ByteSource): Promise<WavAudio> {
  const riff = viewOf(await source.read(0, 12));
  if (textAt(riff, 0) !== 'RIFF' || textAt(riff, 8) !== 'WAVE') throw new StemFileError('not a WAV file');

  let format: WavFormat | null = null;
  let position = 12;
  for (let chunks = 0; chunks < MOST_CHUNKS && position + 8 <= source.size; chunks += 1) {
    const chunk = viewOf(await source.read(position, HEADER_READ));
    if (chunk.byteLength < 8) break;
    const id = textAt(chunk, 0);
    const size = chunk.getUint32(4, true);

    if (id === 'fmt ') format = parseFormat(chunk);
    if (id === 'data') {
      if (!format) throw new StemFileError('the data comes before its format');
      const dataOffset = position + 8;
      // A recorder that was cut off leaves a size that is larger than the file.
      const dataBytes = Math.min(size, source.size - dataOffset);
      return { ...format, dataOffset, length: Math.floor(dataBytes / format.blockAlign) };
    }
    position += 8 + size + (size % 2);
  }
  throw new StemFileError('no data chunk');
}

/** Reads a format chunk, from its header on. */
function parseFormat(chunk: DataView): WavFormat {
  const requireBytes = (count: number) => {
    if (chunk.byteLength < count) throw new StemFileError('a WAV format chunk cut short');
  };
  requireBytes(24);
  let tag = chunk.getUint16(8, true);
  if (tag === FORMAT_EXTENSIBLE) {
    requireBytes(34);
    tag = chunk.getUint16(32, true);
  }
  const channelCount = chunk.getUint16(10, true);
  const sampleRate = chunk.getUint32(12, true);
  const blockAlign = chunk.getUint16(20, true);
  const bitsPerSample = chunk.getUint16(22, true);

  const encoding = tag === FORMAT_PCM ? 'int' : tag === FORMAT_FLOAT ? 'float' : null;
  if (!encoding || !sampleReader(encoding, bitsPerSample)) {
    throw new StemFileError(`WAV format ${tag} at ${bitsPerSample} bits`);
  }
  if (sampleRate === 0 || channelCount === 0) throw new StemFileError('a WAV format with no rate or channels');
  if (blockAlign < (channelCount * bitsPerSample) / 8) {
    throw new StemFileError(`WAV frames of ${blockAlign} bytes can't hold ${channelCount} channels`);
  }
  return { sampleRate, channelCount, encoding, bitsPerSample, blockAlign };
}
