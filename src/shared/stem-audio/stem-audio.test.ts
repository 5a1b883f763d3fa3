/*
 * Checks that readStemAudio tells WAV from MP4 and measures both, and that a damaged file is
 * either described soundly or refused with a StemFileError. Files are served from memory by a
 * source that also records its reads. The damage tests overwrite header bytes, cut files short or
 * make them up, and pass each one to readsSoundly, which has expectPlayable hold any accepted
 * result against the real bytes.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { StemFileError } from './byte-source';
import { memorySource, type StemFixture, stemBytes } from './fixtures/stems';
import { formatChunk, wavChunk, wavFile } from './fixtures/wav-file';
import { readStemAudio, recordingLengthSec, type StemAudio } from './stem-audio';
import { wavFrames } from './wav/wav-frames';

describe('a stem', () => {
  it.each([
    ['a WAV file', wavFile(formatChunk(), wavChunk('data', Buffer.alloc(441_000 * 4))), 'wav', 10],
    ['an AAC file without its priming', stemBytes('tone.m4a'), 'mp4', 0.25],
  ])('is recognised and measured: %s', async (_, file, format, seconds) => {
    const audio = await readStemAudio(memorySource(file));
    expect(audio.format).toBe(format);
    expect(recordingLengthSec(audio)).toBe(seconds);
  });

  // Only "RIFF" at byte 0 or "ftyp" at byte 4 is recognised, so a "moov" that comes first is
  // refused too.
  it.each(['', 'RIF', 'RIFX\0\0\0\0WAVE', 'RF64\0\0\0\0WAVE', '\0\0\0\x08moov'])('is refused: %j', async (file) => {
    const refusal = { name: 'StemFileError', message: 'neither a WAV nor an MP4 file' };
    await expect(readStemAudio(memorySource(Buffer.from(file)))).rejects.toMatchObject(refusal);
  });

  it("passes on the source's own failure", async () => {
    // Parsing turns a RangeError of its own into a StemFileError; one from the source must come
    // out as the same object.
    const failure = new RangeError('the disk is gone');
    await expect(readStemAudio({ size: 100, read: () => Promise.reject(failure) })).rejects.toBe(failure);
  });
});

describe('a damaged stem', () => {
  const extremes = [0, 1, 8, 0x7fffffff, 0x80000000, 0xffffffff];

  /** What the headers say holds for the file, or they are refused; neither takes many reads. */
  async function readsSoundly(file: Uint8Array) {
    const source = memorySource(file);
    const audio = await readStemAudio(source).catch((error: unknown) => error as StemFileError);
    expect(source.reads.length).toBeLessThan(100);
    if (audio instanceof Error) expect(audio).toBeInstanceOf(StemFileError);
    else expectPlayable(audio, file);
  }

  function expectPlayable(audio: StemAudio, file: Uint8Array) {
    expect(recordingLengthSec(audio)).toBeGreaterThanOrEqual(0);
    expect(recordingLengthSec(audio)).toBeLessThan(Number.POSITIVE_INFINITY);
    if (audio.format === 'mp4') {
      const { packetSizes, packetOffsets, priming, length } = audio.track;
      // A listed size takes four bytes and a shared one is at least 1, so packets can't outnumber
      // the file's bytes.
      expect(packetSizes.length).toBeLessThanOrEqual(file.length);
      expect(packetOffsets.length).toBe(packetSizes.length);
      expect(priming).toBeGreaterThanOrEqual(0);
      expect(priming + length).toBeLessThanOrEqual(packetSizes.length * 1024);
    } else {
      const { dataOffset, length } = audio.wav;
      expect(wavFrames(audio.wav, file.subarray(dataOffset), length)).toHaveLength(audio.wav.channelCount);
    }
  }

  describe.each<[StemFixture, string, number]>([
    ['frames-16.wav', 'RIFF', 90],
    ['frames-24.wav', 'RIFF', 110],
    ['tone.m4a', 'moov', 811],
  ])('is read soundly or refused: %s', (name, headersFrom, headerBytes) => {
    const whole = stemBytes(name);
    // For "moov" this finds the type, which follows the box's size, so that size stays intact.
    const headersAt = whole.indexOf(headersFrom);

    it('with any one field damaged', async () => {
      for (let at = headersAt; at < headersAt + headerBytes - 4; at += 1) {
        for (const value of extremes) {
          const file = Buffer.from(whole);
          // WAV sizes are read little-endian, so a 1 written here becomes 16,777,216 there.
          file.writeUInt32BE(value, at);
          await readsSoundly(file);
        }
      }
    });

    it('with several fields damaged and its end lost', () => {
      const value = fc.oneof(fc.constantFrom(...extremes), fc.nat());
      const damage = fc.array(fc.tuple(fc.nat(headerBytes - 4), value), { minLength: 2, maxLength: 5 });
      return fc.assert(
        fc.asyncProperty(damage, fc.option(fc.nat(whole.length)), async (fields, cutAt) => {
          const file = Buffer.from(whole);
          for (const [at, damaged] of fields) file.writeUInt32BE(damaged, headersAt + at);
          // The cut comes after the damage, as a write past a shortened end would throw; `??`
          // keeps a cut at 0, an empty file.
          await readsSoundly(file.subarray(0, cutAt ?? file.length));
        }),
        { numRuns: 500 },
      );
    });
  });

  // The fixed starts get the random bytes past the signature check. The last one opens a "moov" of
  // size 0, which in MP4 reaches to the end of the file, so the random bytes become its content.
  it.each(['RIFF\0\0\0\0WAVE', 'RIFF\0\0\0\0WAVEfmt ', '\0\0\0\x08ftyp', '\0\0\0\x08ftyp\0\0\0\0moov'])(
    'is read soundly or refused: anything after %j',
    (start) =>
      fc.assert(
        fc.asyncProperty(fc.uint8Array({ maxLength: 400 }), (rest) =>
          readsSoundly(Buffer.concat([Buffer.from(start), rest])),
        ),
      ),
  );
});
