import { type ByteSource, StemFileError } from '../byte-source';
import { textAt, viewOf } from '../bytes';
import { type Box, boxAt, child, children, fieldsOf, need } from './boxes';
import { type PacketTable, packetTable } from './packet-table';
import { recordingSpan } from './recording-span';
import { type AacFormat, sampleEntry } from './sample-entry';

/** The AAC track of an MP4 file: every packet can be fetched and decoded on its own. */
export interface Mp4AudioTrack extends AacFormat, PacketTable {
  /** Decoded frames before the recording's first. */
  readonly priming: number;
  /** The recording's length in frames, without priming and end padding. */
  readonly length: number;
}

/** The frames that every packet of low-complexity AAC decodes to. */
export const AAC_PACKET_FRAMES = 1024;

/** Hours of sound and a cover picture fit in; a damaged size could have the whole file read. */
const LARGEST_MOOV = 16 * 2 ** 20;

/** No file has as many before its "moov"; each costs a read. */
const MOST_BOXES = 1000;

/** Reads a track from the "moov" box alone. Rejects with a `StemFileError`, or with the source's own failure. */
export async function readMp4AudioTrack(source: ByteSource): Promise<Mp4AudioTrack> {
  const moov = await readTopLevelBox(source, 'moov');
  try {
    return parseMoov(moov, source.size);
  } catch (error) {
    if (error instanceof RangeError) throw new StemFileError('a box too short for its fields', { cause: error });
    throw error;
  }
}

async function readTopLevelBox(source: ByteSource, type: string): Promise<Box> {
  let offset = 0;
  for (let boxes = 0; boxes < MOST_BOXES && offset + 8 <= source.size; boxes += 1) {
    const header = viewOf(await source.read(offset, 16));
    if (header.byteLength < 8) break;
    const box = boxAt(header, 0, source.size - offset);
    if (box.type === type) {
      const length = box.end - box.start;
      if (length > LARGEST_MOOV) throw new StemFileError(`a ${type} box of ${length} bytes`);
      const bytes = viewOf(await source.read(offset + box.start, length));
      if (bytes.byteLength < length) throw new StemFileError(`a ${type} box cut short`);
      return { type, bytes, start: 0, end: length };
    }
    offset += box.end;
  }
  throw new StemFileError(`no ${type} box`);
}

function parseMoov(moov: Box, fileSize: number): Mp4AudioTrack {
  const mvhd = child(moov, 'mvhd');
  const movieTimescale = mvhd ? fullBoxTimescale(mvhd) : 0;
  const trak = children(moov, 'trak').find((track) => handlerOf(track) === 'soun');
  if (!trak) throw new StemFileError('no audio track');

  const mdia = need(trak, 'mdia');
  const mediaTimescale = fullBoxTimescale(need(mdia, 'mdhd'));
  const stbl = need(need(mdia, 'minf'), 'stbl');
  const format = sampleEntry(need(stbl, 'stsd'));
  const packets = packetTable(stbl, fileSize);
  // Such a "moov" lists the first fragment's packets at most, which would pass for the whole recording.
  if (child(moov, 'mvex')) throw new StemFileError('the packets are in movie fragments');

  const span = recordingSpan(moov, trak, {
    movieTimescale,
    mediaTimescale,
    sampleRate: format.sampleRate,
    decodedFrames: packets.packetSizes.length * AAC_PACKET_FRAMES,
  });
  return { ...format, ...packets, ...span };
}

/** The timescale of a "mvhd" or "mdhd", whose version 1 has two times of 64 bits before it. */
function fullBoxTimescale(box: Box): number {
  const fields = fieldsOf(box);
  return fields.getUint32(fields.getUint8(0) === 1 ? 20 : 12);
}

/** What a track holds: "soun" for sound, "vide" for pictures. */
export function handlerOf(trak: Box): string | null {
  const mdia = child(trak, 'mdia');
  const hdlr = mdia && child(mdia, 'hdlr');
  return hdlr ? textAt(fieldsOf(hdlr), 8) : null;
}
