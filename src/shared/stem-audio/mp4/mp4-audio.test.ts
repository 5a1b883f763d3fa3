/*
 * Checks the MP4 reader in two ways: against what ffprobe reports for files that ffmpeg has just
 * written, and against small files put together box by box, where a row alters the piece it is
 * about. The first group needs both programs on the path. The memory source records its reads as
 * offset and length, which lets tests check how little of a file is fetched. Refusals are compared
 * by message, so rewording an error in the reader means changing its row here.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import {
  aacDescription,
  box,
  editList,
  fileType,
  gaplessTag,
  mp4File,
  packetTables,
  track,
  uint32,
} from '../fixtures/mp4-file';
import { memorySource, stemBytes } from '../fixtures/stems';
import { readMp4AudioTrack } from './mp4-audio';

describe('an MP4 file as ffmpeg writes it', () => {
  let folder: string;
  beforeAll(() => {
    folder = mkdtempSync(path.join(tmpdir(), 'stems-'));
  });
  afterAll(() => rmSync(folder, { recursive: true }));

  // The last column is passed to ffmpeg after the sound input. In the picture row it adds a second
  // input and maps it first, so the audio isn't the first track of the file.
  it.each([
    ['with its facts last', 48000, 2, []],
    ['with its facts first', 44100, 1, ['-movflags', '+faststart']],
    ['beside a picture', 22050, 2, ['-f', 'lavfi', '-i', 'color=red:s=64x64:d=3', '-map', '1', '-map', '0']],
    ['without an edit list', 48000, 2, ['-use_editlist', '0']],
  ])('%s has the packets that ffprobe finds', async (name, sampleRate, channelCount, how) => {
    const file = path.join(folder, `${name}.m4a`);
    // The aevalsrc filter takes one expression for a channel, parted by bars, so two channels
    // repeat the sine as sin(2000*t)|sin(2000*t).
    const sound = `aevalsrc=${Array(channelCount).fill('sin(2000*t)').join('|')}:s=${sampleRate}:d=3`;
    execFileSync('ffmpeg', ['-loglevel', 'error', '-f', 'lavfi', '-i', sound, ...how, '-f', 'mp4', file]);
    const facts = ['-select_streams', 'a', '-show_entries', 'packet=pts,pos,size', '-of', 'json'];
    const { packets } = JSON.parse(
      execFileSync('ffprobe', ['-loglevel', 'error', ...facts, file], { encoding: 'utf8' }),
    );

    const read = await readMp4AudioTrack(memorySource(readFileSync(file)));
    // The first packet's time is negative where priming precedes the recording: -1024 gives a
    // priming of 1024. Subtracting from 0 instead of negating keeps a time of 0 from becoming a
    // negative zero, which the matcher would tell apart.
    expect(read).toMatchObject({ sampleRate, channelCount, priming: 0 - packets[0].pts });
    expect([...read.packetOffsets]).toEqual(packets.map((packet: { pos: string }) => Number(packet.pos)));
    expect([...read.packetSizes]).toEqual(packets.map((packet: { size: string }) => Number(packet.size)));
    // With priming known, the length is the 3 seconds asked for, 144000 frames at 48000. Without
    // it nothing marks the recording's bounds, so all decoded frames count, 1024 for each packet.
    expect(read.length).toBe(read.priming > 0 ? 3 * sampleRate : packets.length * 1024);
  });

  it('is read without its packets', async () => {
    const source = memorySource(stemBytes('tone.m4a'));
    expect(await readMp4AudioTrack(source)).toMatchObject({ priming: 1024, length: 12000, codec: 'mp4a.40.2' });
    // The type is the last part of an ordinary box header, so the payload begins right after its
    // four letters.
    const moov = stemBytes('tone.m4a').indexOf('moov') + 4;
    // The walk over the top-level boxes reads 16 bytes at a time, enough for a header with a
    // 64-bit size. The one larger read is the moov payload, which here reaches to the end of the
    // file.
    expect(source.reads.slice(0, -1).every(([, length]) => length === 16)).toBe(true);
    expect(source.reads.at(-1)).toEqual([moov, source.size - moov]);
  });
});

const { stsz, stco, stsc } = packetTables;
/**
 * A media time of -1 marks an edit that plays nothing for its duration, so it says nothing about
 * where the recording begins.
 */
const emptyEdit = { duration: 500, mediaTime: -1 };
/** 840 and 5DC in hexadecimal: 2112 frames of priming, 1500 of the recording. */
const tag = ' 00000000 00000840 000001E4 00000000000005DC 00000000';

// An edit that plays media wins over the gapless tag, even one that starts at 0. The tag counts
// when there is no such edit, and is ignored when it has no usable numbers or would leave the
// recording empty.
describe('the recording among its decoded frames', () => {
  // Version 1 of the edit list, in the top byte of the first word, widens duration and media time
  // to 64 bits, so 20 and 1024 take two words each.
  const wideEdit = box('edts', box('elst', uint32(0x01000000, 1, 0, 20, 0, 1024, 0x10000)));
  // The plain track has 4 packets of 1024 frames, 4096 in all. An edit's duration counts in the
  // movie's time, where 20 comes to 960 frames, while its media time counts in the track's: 10 at
  // a timescale of 1000 comes to 480. A duration of 0, one too long, or one with no movie header
  // to give its timescale runs to the last frame, as in 4096 - 1024 = 3072.
  it.each([
    ['is all of them when nothing is said', mp4File(track()), 0, 4096],
    ['follows the edit list', mp4File(track({ edits: editList({ duration: 20, mediaTime: 1024 }) })), 1024, 960],
    ['follows one of 64 bits', mp4File(track({ edits: wideEdit })), 1024, 960],
    ['ends with them', mp4File(track({ edits: editList({ duration: 10_000, mediaTime: 1024 }) })), 1024, 3072],
    [
      'begins after an empty edit',
      mp4File(track({ edits: editList(emptyEdit, { duration: 0, mediaTime: 2112 }) })),
      2112,
      1984,
    ],
    [
      'has its priming in the time of the media',
      mp4File(track({ mediaTimescale: 1000, edits: editList({ duration: 20, mediaTime: 10 }) })),
      480,
      960,
    ],
    [
      'has no length from an edit list without a movie header',
      Buffer.concat([fileType, box('moov', track({ edits: editList({ duration: 20, mediaTime: 1024 }) }))]),
      1024,
      3072,
    ],
    ['follows the gapless tag', mp4File(track(), gaplessTag(tag)), 2112, 1500],
    ["follows the gapless tag in QuickTime's form", mp4File(track(), gaplessTag(tag, 'QuickTime')), 2112, 1500],
    [
      'follows the tag when every edit is empty',
      mp4File(track({ edits: editList(emptyEdit) }), gaplessTag(tag)),
      2112,
      1500,
    ],
    [
      'follows an edit from 0 against the tag',
      mp4File(track({ edits: editList({ duration: 0, mediaTime: 0 }) }), gaplessTag(tag)),
      0,
      4096,
    ],
    ['ignores a tag without numbers', mp4File(track(), gaplessTag('0 none 0 here')), 0, 4096],
    ['ignores a tag below zero', mp4File(track(), gaplessTag('0 -840 0 5DC')), 0, 4096],
    ['is not empty for a tag of zeros', mp4File(track(), gaplessTag('0 0 0 0')), 0, 4096],
  ])('%s', async (_, file, priming, length) => {
    expect(await readMp4AudioTrack(memorySource(file))).toMatchObject({ priming, length });
  });
});

describe('the packets of an MP4 file', () => {
  // Two chunk offsets of 64 bits, high word first: 1 and 100 make 2 ** 32 + 100.
  const co64 = box('co64', uint32(0, 2, 1, 100, 1, 500));
  // Two runs of first chunk, packets per chunk and description: chunks 1 and 2 hold 3 packets,
  // those from 3 on hold 2. Over four chunks that places 3 + 3 + 2 + 2 = 10.
  const runs = box('stsc', uint32(0, 2, 1, 3, 1, 3, 2, 1));
  const fourChunks = box('stco', uint32(0, 4, 1000, 2000, 3000, 4000));
  // A common size of 5 stands for all packets, so no table of sizes follows the count. The last
  // word would show up as a huge packet if it were read as an entry.
  const even = (count: number) => box('stsz', uint32(0, 5, count, 0xffffffff));
  // Within a chunk an offset is the one before plus that packet's size: 100, then 110 and 130
  // after packets of 10 and 20 bytes. Where both offset tables are present, the 64-bit one is
  // used. The last chunk may be left part full, as with 9 packets where there is room for 10.
  it.each([
    ['lie back to back in their chunks', [stsz, stco, stsc], [100, 110, 130, 500]],
    ['lie beyond 4 GB', [stsz, stco, co64, stsc], [2 ** 32 + 100, 2 ** 32 + 110, 2 ** 32 + 130, 2 ** 32 + 500]],
    ['follow the runs of chunks', [even(9), fourChunks, runs], [1000, 1005, 1010, 2000, 2005, 2010, 3000, 3005, 4000]],
  ])('%s', async (_, tables, offsets) => {
    const read = await readMp4AudioTrack(memorySource(mp4File(track({ tables }))));
    expect([...read.packetOffsets]).toEqual(offsets);
  });

  // Counts come from the file, so they are checked before anything is sized or looped by them. The
  // runs of chunks must begin at chunk 1 and rise: one row starts at 2 and goes back to 1, another
  // starts at 0.
  it.each<[string, Uint8Array[]]>([
    ['the chunk tables place 10 of 12 packets', [even(12), fourChunks, runs]],
    ['no stsz box in stbl', [stco, stsc]],
    ['no stco box in stbl', [stsz, stsc]],
    ['no stsc box in stbl', [stsz, stco]],
    ['4294967295 packets are more than the file can hold', [even(0xffffffff), stco, stsc]],
    ['a table of 4294967295 entries runs past its box', [box('stsz', uint32(0, 0, 0xffffffff, 10)), stco, stsc]],
    ['a table of 3 entries runs past its box', [stsz, box('stco', uint32(0, 3, 100, 500)), stsc]],
    ['a table of 2 entries runs past its box', [stsz, stco, box('stsc', uint32(0, 2, 1, 3, 1))]],
    ['the chunk runs are out of order', [stsz, stco, box('stsc', uint32(0, 2, 2, 1, 1, 1, 3, 1))]],
    ['the chunk runs are out of order', [stsz, stco, box('stsc', uint32(0, 1, 0, 4, 1))]],
    ['a box too short for its fields', [box('stsz', uint32(0)), stco, stsc]],
  ])('are refused: %s', async (message, tables) => {
    const read = readMp4AudioTrack(memorySource(mp4File(track({ tables }))));
    await expect(read).rejects.toMatchObject({ name: 'StemFileError', message });
  });
});

describe('the decoder of an MP4 file', () => {
  // Versions 1 and 2 of the sound description put 16 and 36 more bytes before the box with the
  // decoder's config, so the reader has to step over them to find it.
  it.each([
    ['a rate of its own', '1780562210', {}, { sampleRate: 44100, channelCount: 2 }],
    ['eight channels', '11b8', {}, { sampleRate: 48000, channelCount: 8 }],
    [
      'a sound description of version 1',
      '1190',
      { version: 1, moreFields: 16 },
      { sampleRate: 48000, channelCount: 2 },
    ],
    [
      'a sound description of version 2',
      '1190',
      { version: 2, moreFields: 36 },
      { sampleRate: 48000, channelCount: 2 },
    ],
  ])('is configured with %s', async (_, config, fields, format) => {
    const file = mp4File(track({ description: aacDescription({ config, ...fields }) }));
    const read = await readMp4AudioTrack(memorySource(file));
    expect(read).toMatchObject(format);
    // The config is handed on byte for byte, not rebuilt from the rate and channels read out of
    // it.
    expect(Buffer.from(read.description).toString('hex')).toBe(config);
  });

  // The 28 zero bytes fill the fixed fields of a sound description and leave no room for a box
  // inside it. The codec is judged before that, so alac is refused by name and not for its missing
  // esds.
  it.each([
    ['AAC object type 5; only low-complexity AAC is read', aacDescription({ config: '2990' })],
    ['AAC object type 33; only low-complexity AAC is read', aacDescription({ config: 'f82640' })],
    ['an AAC config with no rate or channels', aacDescription({ config: '1180' })],
    ['an AAC config with no rate or channels', aacDescription({ config: '1690' })],
    ['no esds box', box('stsd', uint32(0, 1), box('mp4a', Buffer.alloc(28)))],
    ['the audio is alac, not AAC', box('stsd', uint32(0, 1), box('alac', Buffer.alloc(28)))],
  ])('is refused: %s', async (message, description) => {
    const read = readMp4AudioTrack(memorySource(mp4File(track({ description }))));
    await expect(read).rejects.toMatchObject({ name: 'StemFileError', message });
  });
});

describe('the boxes of an MP4 file', () => {
  it('are found behind 64-bit sizes and beside other tracks', async () => {
    // A size of 1 says that the real one follows in 64 bits: 1016 is the 16 bytes of header and
    // 1000 of payload.
    const mdat = Buffer.concat([uint32(1), Buffer.from('mdat'), uint32(0, 1016), Buffer.alloc(1000)]);
    const movie = mp4File(track({ handler: 'vide', tables: [] }), track()).subarray(fileType.length);
    const source = memorySource(Buffer.concat([fileType, mdat, movie]));
    expect(await readMp4AudioTrack(source)).toMatchObject({ length: 4096 });
    // The file type takes 16 bytes and mdat 1016, which puts moov at 1032 and its payload at 1040.
    // The 1000 bytes of media are stepped over unread.
    expect(source.reads.map(([offset]) => offset)).toEqual([0, 16, 1032, 1040]);
  });

  // A size of 4 is less than the 8 bytes of its own header, and a size of 1 promises 8 more bytes
  // that aren't there. A start at 4097 lies one past the last place in 4096 frames.
  it.each([
    ['no moov box', fileType],
    ['a box overruns its parent at 0', mp4File(track()).subarray(0, -1)],
    ['a box overruns its parent at 28', mp4File(uint32(4, 0))],
    ['a box header cut short at 28', mp4File(uint32(1, 0))],
    ['no audio track', mp4File(track({ handler: 'vide' }))],
    [
      'an edit list without a media timescale',
      mp4File(track({ mediaTimescale: 0, edits: editList({ duration: 1, mediaTime: 1 }) })),
    ],
    [
      'the recording begins past its 4096 frames',
      mp4File(track({ edits: editList({ duration: 1, mediaTime: 4097 }) })),
    ],
    ['the packets are in movie fragments', mp4File(track(), box('mvex'))],
  ])('are refused: %s', async (message, file) => {
    await expect(readMp4AudioTrack(memorySource(file))).rejects.toMatchObject({ name: 'StemFileError', message });
  });

  it('are given up soon where nothing sound follows', async () => {
    // The fill repeats an empty box of 8 bytes 100,000 times. Each is sound in itself, so only a
    // limit on the walk stops it from reading them one by one.
    const empty = memorySource(Buffer.alloc(8 * 100_000, box('free')));
    await expect(readMp4AudioTrack(empty)).rejects.toThrow('no moov box');
    expect(empty.reads.length).toBeLessThan(2000);

    // A size of 0 means that the box runs to the end of the file, here 2 ** 25 bytes. It must be
    // refused from its header alone, before the payload is fetched into memory.
    const huge = memorySource(Buffer.concat([uint32(0), Buffer.from('moov'), Buffer.alloc(2 ** 25)]));
    await expect(readMp4AudioTrack(huge)).rejects.toThrow('a moov box of 33554432 bytes');
    expect(huge.reads).toEqual([[0, 16]]);
  });
});
