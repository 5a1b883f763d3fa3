/*
 * Reads a range of frames from a WAV by turning frame numbers into byte offsets past the header,
 * then decoding the bytes into one plane per channel. Callers get `count` frames per channel, with
 * silence wherever nothing was recorded.
 */
import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import type { WavAudio } from '../../../shared/stem-audio/wav/wav-audio';
import { wavFrames } from '../../../shared/stem-audio/wav/wav-frames';
import { silence } from '../planes';
import { closedError } from './closed-error';
import { recordedPart, type StemFile } from './stem-file';

/** A stem whose samples are read as they lie in the file. */
export function createWavStemFile(source: ByteSource, wav: WavAudio): StemFile {
  const { sampleRate, channelCount, length, blockAlign, dataOffset } = wav;
  let closed = false;

  return {
    sampleRate,
    channelCount,
    length,
    async read(start, count) {
      if (closed) throw closedError();
      const part = recordedPart(wav, start, count);
      if (!part) return silence(channelCount, count);
      const { from, to } = part;
      const bytes = await source.read(dataOffset + from * blockAlign, (to - from) * blockAlign);
      // Checked again because `close` may have run while the bytes were on their way.
      if (closed) throw closedError();

      // A file that was cut short since it was opened has fewer.
      const frames = wavFrames(wav, bytes, Math.floor(bytes.length / blockAlign));
      if (frames[0]?.length === count) return frames;
      const planes = silence(channelCount, count);
      // With `start` at -100 and `from` at 0, samples land at index 100, after the silence.
      for (const [channel, plane] of planes.entries()) plane.set(frames[channel] ?? [], from - start);
      return planes;
    },
    close() {
      closed = true;
    },
  };
}
