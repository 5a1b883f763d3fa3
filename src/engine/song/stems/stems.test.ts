/*
 * Exercises the stem files from single frames up to a whole mix, on sources in memory that record
 * their reads. In the WAV and AAC tests a sample's value follows from its frame number, so a wrong
 * offset shows up as a wrong value, while the lists of reads and of decoded packets show what was
 * fetched or decoded without need. The AAC tests run on a fake decoder, since they check the
 * choice, order and caching of packets, not the sound.
 */
import { describe, expect, it, vi } from 'vitest';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { memorySource, stemBytes } from '../../../shared/stem-audio/fixtures/stems';
import { formatChunk, wavChunk, wavFile } from '../../../shared/stem-audio/fixtures/wav-file';
import type { Mp4AudioTrack } from '../../../shared/stem-audio/mp4/mp4-audio';
import type { Planes } from '../planes';
import { createAacStemFile } from './aac/aac-stem-file';
import type { PacketDecoder, PacketListener } from './aac/packet-decoder';
import { closeMixFiles, openAll, openMixFiles } from './mix-files';
import { openStemFile } from './open-stem-file';
import { readAhead } from './read-ahead';

const heard = ([plane]: Planes) => [...(plane ?? [])];

describe('a WAV stem', () => {
  it('is read at any frame, silent outside the recording', async () => {
    const source = memorySource(stemBytes('frames-16.wav'));
    const stem = await openStemFile(source);
    const reads = source.reads.length;
    expect([stem.sampleRate, stem.channelCount, stem.length]).toEqual([48_000, 2, 480]);
    const [left, right] = await stem.read(-100, 300);
    // Frame 0 of the recording lands at index 100, as the read starts at -100. The left channel
    // holds frame n as n / 32768 and the right one as its negative, so index 299 is 199 and -199.
    expect([99, 100, 101, 299].map((frame) => (left?.[frame] ?? 0) * 32_768)).toEqual([0, 0, 1, 199]);
    expect((right?.[299] ?? 0) * 32_768).toBe(-199);
    expect(heard(await stem.read(478, 4)).map((sample) => sample * 32_768)).toEqual([478, 479, 0, 0]);
    expect(source.reads.length).toBe(reads + 2);
    // Runs that lie wholly outside the recording are answered without a read of the source.
    expect([await stem.read(-4, 4), await stem.read(480, 4)].map(heard)).toEqual([Array(4).fill(0), Array(4).fill(0)]);
    expect(source.reads.length).toBe(reads + 2);
  });

  it('that was closed fails, also in the middle of a read', async () => {
    const stem = await openStemFile(memorySource(stemBytes('frames-16.wav')));
    const reading = stem.read(0, 10);
    stem.close();
    const closed = { name: 'StemFileError', message: 'the stem file is closed' };
    await expect(reading).rejects.toMatchObject(closed);
    await expect(stem.read(0, 10)).rejects.toMatchObject(closed);
  });
});

it('asks for a file’s headers in few reads', async () => {
  const source = memorySource(Uint8Array.from({ length: 300_000 }, (_, at) => at % 251));
  const ahead = readAhead(source);
  for (const [offset, length] of [
    [0, 12],
    [8, 16],
    [200_000, 16],
    [200_008, 90_000],
    [299_990, 100],
    [300_000, 4],
  ] as const) {
    expect(await ahead.read(offset, length)).toEqual(await source.read(offset, length));
  }
  // The six reads made for comparison are taken off. Of the others, the first fetches 131072 bytes
  // and serves the second; the third fetches from 200000 to the end at 300000 and serves the rest,
  // the empty one included.
  expect(source.reads.length - 6).toBe(2);
});

/** An AAC stem of packets of one byte, whose decoder answers each frame's number in the decoded stream. */
function aacStem({ packets = 1000, priming = 2112, frames = 1024 } = {}) {
  const decoded: number[] = [];
  const decoders: { listener: PacketListener; isOpen: boolean }[] = [];
  const track: Mp4AudioTrack = {
    codec: 'mp4a.40.2',
    description: new Uint8Array(),
    sampleRate: 48_000,
    channelCount: 1,
    priming,
    length: packets * 1024 - priming,
    packetOffsets: Float64Array.from({ length: packets }, (_, packet) => 100 + packet),
    packetSizes: new Uint32Array(packets).fill(1),
  };
  const source = memorySource(new Uint8Array(100 + packets));
  const stem = createAacStemFile(source, track, (_format, listener): PacketDecoder => {
    const state = { listener, isOpen: true };
    decoders.push(state);
    return {
      get isOpen() {
        return state.isOpen;
      },
      decode(packet) {
        decoded.push(packet);
        // Counted from the first packet, priming included: with a priming of 2112 the recording's
        // frame 0 has the value 2112.
        const plane = Float32Array.from({ length: frames }, (_, frame) => packet * 1024 + frame);
        // Answers within `decode`, and with one plane more than the track's single channel, which
        // the stem has to leave out.
        listener.decoded(packet, [plane, plane]);
      },
      flush: async () => undefined,
      close() {
        state.isOpen = false;
      },
    };
  });
  return { stem, source, decoded, decoders };
}

describe('an AAC stem', () => {
  it('begins after its priming, in the middle of a packet', async () => {
    const { stem, decoded } = aacStem();
    const planes = await stem.read(-2, 1000);
    expect(planes.length).toBe(1);
    expect(heard(planes).slice(0, 4)).toEqual([0, 0, 2112, 2113]);
    expect(heard(planes).at(-1)).toBe(2112 + 997);
    expect(decoded).toEqual([0, 1, 2, 3]);
  });

  it('reads one range for each run of missing packets, with two before it, and none twice', async () => {
    const { stem, source, decoded, decoders } = aacStem({ priming: 0 });
    await Promise.all([stem.read(10 * 1024, 2048), stem.read(11 * 1024, 2048)]);
    // The second read waits for the first and finds packet 11 there, so only 12 is missing; 10 and
    // 11 are decoded again as its lead-in.
    expect(decoded).toEqual([8, 9, 10, 11, 10, 11, 12]);
    // Packets 9 to 14 are wanted and 10 to 12 are kept, which leaves two runs: 9, read from 7 on,
    // and 13 to 14, read from 11 on.
    await stem.read(9 * 1024, 6 * 1024);
    expect(source.reads).toEqual([
      [108, 4],
      [110, 3],
      [107, 3],
      [111, 4],
    ]);
    expect(decoders.length).toBe(1);
  });

  it('keeps what a long read needs, and gives up what was used longest ago', async () => {
    const { stem, decoded } = aacStem({ priming: 0 });
    await stem.read(0, 400 * 1024);
    expect(decoded.splice(0).length).toBe(400);
    // Packet 0 is kept, and using it makes it the newest. As 400 packets are over the limit of
    // 320, this read also gives up 1 to 80.
    await stem.read(0, 1024);
    expect(decoded).toEqual([]);
    await stem.read(500 * 1024, 1024);
    await stem.read(0, 1024);
    expect(decoded.splice(0)).toEqual([498, 499, 500]);
    await stem.read(1024, 1024);
    expect(decoded).toEqual([0, 1]);
  });

  it.each<[string, Parameters<typeof aacStem>[0], (made: ReturnType<typeof aacStem>) => void, string]>([
    ['a packet of another length', { frames: 960 }, () => undefined, 'packet 2 decoded to 960 frames'],
    ['a closed file', {}, ({ stem }) => stem.close(), 'the stem file is closed'],
    [
      'a file that ends before its packets',
      {},
      ({ source }) => void vi.spyOn(source, 'read').mockResolvedValueOnce(new Uint8Array(1)),
      "packet 1 lies past the file's end",
    ],
  ])('fails: %s', async (_what, options, change, message) => {
    const made = aacStem(options);
    // Frame 0 lies in packet 2. Packets 0 and 1 are lead-in, so their length isn't checked, while
    // the single byte given in the last case holds packet 0 and ends before 1.
    const reading = made.stem.read(0, 10);
    // The read begins in a microtask, so this change comes before it touches the source.
    change(made);
    await expect(reading).rejects.toMatchObject({ name: 'StemFileError', message });
  });

  it('reads on after a failure, with a new decoder for one that gave up', async () => {
    const { stem, source, decoders } = aacStem({ priming: 0 });
    await stem.read(0, 10);
    vi.spyOn(source, 'read').mockRejectedValueOnce(new Error('a stem file answered 503'));
    // The first read takes the one rejection; the second is queued behind it and must still run.
    const [failed, after] = await Promise.allSettled([stem.read(9000, 10), stem.read(9000, 10)]);
    expect([failed?.status, after?.status]).toEqual(['rejected', 'fulfilled']);
    // A decoder that closed itself on a failure looks like this, and the next read has to open
    // another.
    for (const decoder of decoders) decoder.isOpen = false;
    expect(heard(await stem.read(20_000, 2))).toEqual([20_000, 20_001]);
    expect(decoders.length).toBe(2);
  });
});

describe("a mix's files", () => {
  const atRate = (sampleRate: number) =>
    memorySource(wavFile(formatChunk({ sampleRate }), wavChunk('data', Buffer.alloc(400))));

  it('open together, in the order of the stems', async () => {
    const opened: string[] = [];
    const open = async (file: string) => {
      opened.push(file);
      return atRate(44_100);
    };
    const mix = await openMixFiles(fullBandSong, 'simple', open);
    expect([opened, mix.rate, mix.files.length]).toEqual([['sum-vocals', 'sum-drums', 'sum-pitched'], 44_100, 3]);
    closeMixFiles(mix);
    await expect(mix.files[2]?.read(0, 1)).rejects.toThrow('the stem file is closed');
  });

  // In the second case each file fails, and the one told is the first stem's.
  it.each<[string, (file: string) => Promise<ByteSource>, string]>([
    [
      'differ in rate',
      async (file) => atRate(file === 'sum-drums' ? 48_000 : 44_100),
      "morning-harbour's stems are not all at one rate",
    ],
    ['are missing', (file) => Promise.reject(new Error(`no ${file}`)), 'no sum-vocals'],
  ])('are refused when they %s', (_what, open, message) =>
    expect(openMixFiles(fullBandSong, 'simple', open)).rejects.toThrow(message),
  );

  it('are refused for a mix that the song lacks', () => {
    const song = { ...fullBandSong, audio: { ...fullBandSong.audio, fullStems: [] } };
    return expect(openMixFiles(song, 'full', async () => atRate(48_000))).rejects.toThrow(
      'morning-harbour has no stems to play on the full mix',
    );
  });

  it('are all closed when one fails, however late, and the first failure in their order is told', async () => {
    const closed: string[] = [];
    const opens = ['a', 'b', 'c', 'd'].map((name, index) => async () => {
      // The delays are 8, 6, 4 and 2 ms, so `c` fails before `b` and `a` opens after both. Still
      // `b` is told, being first in the list, and `a` is closed.
      await new Promise((resolve) => setTimeout(resolve, 8 - 2 * index));
      if (name === 'b' || name === 'c') throw new Error(name);
      return { close: () => void closed.push(name) };
    });
    await expect(openAll(opens)).rejects.toThrow('b');
    expect(closed).toEqual(['a', 'd']);
  });
});
