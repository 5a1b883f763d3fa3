/*
 * Checks that readWavAudio finds the format and the samples among a WAV file's chunks, and that
 * wavFrames turns such bytes into one Float32Array per channel. The first suite joins the two on
 * fixture files: the offset and frame size from the headers choose a range of bytes, which is then
 * decoded. The others give wavFrames bytes written by hand, and readWavAudio files built chunk by
 * chunk.
 */
import { describe, expect, it } from 'vitest';
import { memorySource, type StemFixture, stemBytes } from '../fixtures/stems';
import { formatChunk, wavChunk, wavFile } from '../fixtures/wav-file';
import { readWavAudio } from './wav-audio';
import { wavFrames } from './wav-frames';

const data = (bytes: number, size?: number) => wavChunk('data', Buffer.alloc(bytes), size);

describe('a WAV file as ffmpeg writes it', () => {
  it.each<[StemFixture, 'int' | 'float', number]>([
    ['frames-16.wav', 'int', 16],
    ['frames-24.wav', 'int', 24],
    ['frames-32.wav', 'int', 32],
    ['frames-float.wav', 'float', 32],
    ['frames-double.wav', 'float', 64],
  ])('%s gives every frame, from anywhere in it', async (name, encoding, bitsPerSample) => {
    const source = memorySource(stemBytes(name));
    const wav = await readWavAudio(source);
    // Two channels of bits / 8 bytes each: 4 bytes a frame at 16 bits, 16 at 64.
    const blockAlign = bitsPerSample / 4;
    expect(wav).toMatchObject({ sampleRate: 48000, channelCount: 2, encoding, bitsPerSample, blockAlign, length: 480 });

    const first = 101;
    const bytes = await source.read(wav.dataOffset + first * blockAlign, 50 * blockAlign);
    // Frame n holds n / 32768 in one channel and its negative in the other, so a start that is off
    // by one frame shows.
    const frames = Array.from({ length: 50 }, (_, frame) => (first + frame) / 32768);
    expect(wavFrames(wav, bytes, 50)).toEqual([new Float32Array(frames), new Float32Array(frames.map((x) => -x))]);
  });
});

describe('the samples of a WAV file', () => {
  // The bytes are little-endian: 0080 is -32768, which scales to -1. 00000040 gives 0.5 as an
  // integer but 2 as a float, since floats are neither scaled nor clipped.
  it.each([
    ['int', 16, '0080 0000 ff7f', [-1, 0, 32767 / 32768]],
    ['int', 24, '000080 ffffff ffff7f', [-1, -1 / 2 ** 23, 1 - 1 / 2 ** 23]],
    ['int', 32, '00000080 00000000 00000040', [-1, 0, 0.5]],
    ['float', 32, '00000040 0000807f 0000c07f', [2, Number.POSITIVE_INFINITY, Number.NaN]],
  ] as const)('%s at %i bits', (encoding, bitsPerSample, hex, samples) => {
    const bytes = Buffer.from(hex.replaceAll(' ', ''), 'hex');
    const wav = { sampleRate: 48000, channelCount: 1, encoding, bitsPerSample, blockAlign: bitsPerSample / 8 };
    expect(wavFrames(wav, bytes, 3)).toEqual([new Float32Array(samples)]);
  });

  it('steps over what a frame holds beyond its channels', () => {
    const wav = { sampleRate: 48000, channelCount: 1, encoding: 'int', bitsPerSample: 16, blockAlign: 4 } as const;
    // 0040 is 16384 / 32768 = 0.5, and the ffff after it fills up the frame's 4 bytes.
    expect(wavFrames(wav, Buffer.from('0040ffff00c0ffff', 'hex'), 2)).toEqual([new Float32Array([0.5, -0.5])]);
  });
});

describe('the chunks of a WAV file', () => {
  // A frame has 4 bytes by default, so 42 bytes hold 10 whole ones; the later format's 8 bytes a
  // frame make 5 of 40. The odd list takes 8 + 5 + 1 bytes, with its padding.
  it.each([
    ['a list of odd size first', wavFile(wavChunk('LIST', Buffer.alloc(5)), formatChunk(), data(40)), 10],
    ['data that claims more than the file holds', wavFile(formatChunk(), data(40, 0xffffffff)), 10],
    ['a last frame cut short', wavFile(formatChunk(), data(42)), 10],
    ['no samples', wavFile(formatChunk(), data(0)), 0],
    ['a later format', wavFile(formatChunk(), formatChunk({ blockAlign: 8 }), data(40)), 5],
    ['float as the sub-format', wavFile(formatChunk({ subFormat: 3, bitsPerSample: 32, blockAlign: 8 }), data(40)), 5],
  ])('are read with %s', async (_, file, length) => {
    expect(await readWavAudio(memorySource(file))).toMatchObject({ length });
  });

  // A format needs 24 bytes from its chunk's header on, or 34 if extensible; the two cut ones stop
  // one byte before. Two channels at 16 bits need 4 bytes a frame, so 3 are refused.
  it.each([
    ['not a WAV file', Buffer.from('RIFF\0\0\0\0AVI LIST')],
    ['not a WAV file', Buffer.from('RIFF\0\0\0\0WAV')],
    ['the data comes before its format', wavFile(data(40), formatChunk())],
    ['no data chunk', wavFile(formatChunk())],
    ['a WAV format chunk cut short', wavFile(formatChunk().subarray(0, 23))],
    ['a WAV format chunk cut short', wavFile(formatChunk({ subFormat: 1 }).subarray(0, 33))],
    ['WAV format 1 at 8 bits', wavFile(formatChunk({ subFormat: 1, bitsPerSample: 8 }), data(40))],
    ['WAV format 3 at 16 bits', wavFile(formatChunk({ tag: 3 }), data(40))],
    ['WAV format 85 at 16 bits', wavFile(formatChunk({ tag: 85 }), data(40))],
    ['a WAV format with no rate or channels', wavFile(formatChunk({ sampleRate: 0 }), data(40))],
    ['a WAV format with no rate or channels', wavFile(formatChunk({ channelCount: 0 }), data(40))],
    ["WAV frames of 0 bytes can't hold 2 channels", wavFile(formatChunk({ blockAlign: 0 }), data(40))],
    ["WAV frames of 3 bytes can't hold 2 channels", wavFile(formatChunk({ blockAlign: 3 }), data(40))],
  ])('are refused: %s', async (message, file) => {
    await expect(readWavAudio(memorySource(file))).rejects.toMatchObject({ name: 'StemFileError', message });
  });

  it('are given up soon in a file that was made but never filled', async () => {
    const source = memorySource(wavFile(formatChunk(), Buffer.alloc(2 ** 20)));
    await expect(readWavAudio(source)).rejects.toThrow('no data chunk');
    // Each empty chunk moves on by 8 bytes, which would take some 131,000 reads; the limit of 1000
    // chunks stops after 1001.
    expect(source.reads.length).toBeLessThan(2000);
  });
});
