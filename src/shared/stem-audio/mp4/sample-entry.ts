import { StemFileError } from '../byte-source';
import { type Box, boxAt, child, fieldsOf } from './boxes';

/** What a decoder of AAC packets is configured with. */
export interface AacFormat {
  /** MPEG-4 AAC of low complexity, the only kind that is read. */
  readonly codec: 'mp4a.40.2';
  /** The AudioSpecificConfig. */
  readonly description: Uint8Array;
  readonly sampleRate: number;
  readonly channelCount: number;
}

const LOW_COMPLEXITY = 2;

/** The sampling frequencies of ISO/IEC 14496-3, by their index. */
const SAMPLE_RATES = [96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000, 7350];

/** The channels of each channel configuration of ISO/IEC 14496-3; 0 where it names no layout of its own. */
const CHANNEL_COUNTS = [0, 1, 2, 3, 4, 5, 6, 8, 0, 0, 0, 7, 8, 24, 8, 0];

/** Reads the first entry of a "stsd" box; the entry's own channels and rate are only a guess, its config's hold. */
export function sampleEntry(stsd: Box): AacFormat {
  const entry = boxAt(stsd.bytes, stsd.start + 8, stsd.end);
  if (entry.type !== 'mp4a') throw new StemFileError(`the audio is ${entry.type}, not AAC`);
  // QuickTime's versions 1 and 2 of a sound description have more fields before the boxes.
  const version = fieldsOf(entry).getUint16(8);
  const boxesAt = version === 1 ? 44 : version === 2 ? 64 : 28;
  const esds = child(entry, 'esds', boxesAt);
  if (!esds) throw new StemFileError('no esds box');

  const description = decoderSpecificInfo(fieldsOf(esds));
  const { objectType, sampleRate, channelCount } = audioSpecificConfig(description);
  if (objectType !== LOW_COMPLEXITY) {
    throw new StemFileError(`AAC object type ${objectType}; only low-complexity AAC is read`);
  }
  return { codec: 'mp4a.40.2', description, sampleRate, channelCount };
}

/** Walks the descriptors of an "esds" box, each inside the one before, down to the decoder's config. */
function decoderSpecificInfo(esds: DataView): Uint8Array {
  let at = 4;
  const nextByte = () => esds.getUint8(at++);
  const enter = (tag: number) => {
    if (nextByte() !== tag) throw new StemFileError(`expected descriptor ${tag}`);
    let size = 0;
    for (let bytes = 0; bytes < 4; bytes += 1) {
      const next = nextByte();
      size = size * 0x80 + (next & 0x7f);
      if (next < 0x80) break;
    }
    return size;
  };

  enter(3);
  at += 2;
  const flags = nextByte();
  if (flags & 0x80) at += 2;
  if (flags & 0x40) {
    const urlLength = nextByte();
    at += urlLength;
  }
  if (flags & 0x20) at += 2;

  enter(4);
  at += 13;

  const size = enter(5);
  if (at + size > esds.byteLength) throw new StemFileError('the decoder config runs past its box');
  return new Uint8Array(esds.buffer, esds.byteOffset + at, size).slice();
}

function audioSpecificConfig(config: Uint8Array) {
  let position = 0;
  const bits = (count: number) => {
    let value = 0;
    for (const end = position + count; position < end; position += 1) {
      const byte = config[position >> 3] ?? 0;
      value = value * 2 + ((byte >> (7 - (position & 7))) & 1);
    }
    return value;
  };

  const shortType = bits(5);
  const objectType = shortType === 31 ? 32 + bits(6) : shortType;
  const rateIndex = bits(4);
  const sampleRate = rateIndex === 15 ? bits(24) : SAMPLE_RATES[rateIndex];
  const channelCount = CHANNEL_COUNTS[bits(4)];
  if (!sampleRate || !channelCount) throw new StemFileError('an AAC config with no rate or channels');
  return { objectType, sampleRate, channelCount };
}
