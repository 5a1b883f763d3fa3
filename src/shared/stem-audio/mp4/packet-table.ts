import { StemFileError } from '../byte-source';
import { type Box, child, entryCount, fieldsOf, need } from './boxes';

/** Where every packet of a track lies in its file, in decoding order. */
export interface PacketTable {
  readonly packetOffsets: Float64Array;
  readonly packetSizes: Uint32Array;
}

/** A day of sound at 48 kHz: packets of one size need no list that its box would bound. */
const MOST_PACKETS = 2 ** 22;

/** Puts the packets that a sample table counts into the chunks that it names. */
export function packetTable(stbl: Box, fileSize: number): PacketTable {
  const packetSizes = readSizes(fieldsOf(need(stbl, 'stsz')), fileSize);
  const chunks = readChunks(stbl);
  const runs = fieldsOf(need(stbl, 'stsc'));
  const runCount = entryCount(runs, 8, 12);

  const packetCount = packetSizes.length;
  const packetOffsets = new Float64Array(packetCount);
  let placed = 0;
  // Chunks count from 1, and each run of them reaches to where the next begins.
  let chunk = 1;
  for (let run = 0; run < runCount && placed < packetCount; run += 1) {
    const entry = 8 + run * 12;
    const first = runs.getUint32(entry);
    const packetsPerChunk = runs.getUint32(entry + 4);
    const next = run + 1 < runCount ? runs.getUint32(entry + 12) : Number.POSITIVE_INFINITY;
    if (first < chunk) throw new StemFileError('the chunk runs are out of order');

    for (chunk = first; chunk < next && chunk <= chunks.count && placed < packetCount; chunk += 1) {
      let offset = chunks.offsetOf(chunk);
      for (const full = Math.min(placed + packetsPerChunk, packetCount); placed < full; placed += 1) {
        packetOffsets[placed] = offset;
        offset += packetSizes[placed] ?? 0;
      }
    }
  }
  if (placed < packetCount) throw new StemFileError(`the chunk tables place ${placed} of ${packetCount} packets`);
  return { packetOffsets, packetSizes };
}

function readSizes(stsz: DataView, fileSize: number): Uint32Array {
  const everySize = stsz.getUint32(4);
  const count = everySize > 0 ? stsz.getUint32(8) : entryCount(stsz, 12, 4);
  if (count > MOST_PACKETS || count * everySize > fileSize) {
    throw new StemFileError(`${count} packets are more than the file can hold`);
  }
  const sizes = new Uint32Array(count).fill(everySize);
  if (everySize > 0) return sizes;
  for (let packet = 0; packet < count; packet += 1) sizes[packet] = stsz.getUint32(12 + packet * 4);
  return sizes;
}

function readChunks(stbl: Box) {
  const co64 = child(stbl, 'co64');
  const offsets = fieldsOf(co64 ?? need(stbl, 'stco'));
  return {
    count: entryCount(offsets, 8, co64 ? 8 : 4),
    offsetOf: (chunk: number) => (co64 ? Number(offsets.getBigUint64(chunk * 8)) : offsets.getUint32(4 + chunk * 4)),
  };
}
