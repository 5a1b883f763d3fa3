/*
 * Serves frames of an AAC recording by working out which packets hold them, decoding those that
 * are missing and copying the wanted part of each out of a cache. A run of missing packets takes
 * one read of the source and starts up to two packets early, to warm the decoder up. Reads share
 * the cache, the decoder, `keepFrom` and `failure`, so they wait in line for each other. Closing
 * doesn't wait in that line.
 */
import { type ByteSource, StemFileError } from '../../../../shared/stem-audio/byte-source';
import { AAC_PACKET_FRAMES, type Mp4AudioTrack } from '../../../../shared/stem-audio/mp4/mp4-audio';
import { type Planes, silence } from '../../planes';
import { closedError } from '../closed-error';
import { recordedPart, type StemFile } from '../stem-file';
import type { OpenPacketDecoder, PacketDecoder } from './packet-decoder';

/** After a start, the first packet comes out damaged and the second exact; one more is for safety. */
const PREROLL_PACKETS = 2;

/** What the deck looks ahead, what joins read again, and some room. */
const CACHED_PACKETS = 320;

/** A stem whose packets are decoded as they are needed; those used last are kept. */
export function createAacStemFile(source: ByteSource, track: Mp4AudioTrack, openDecoder: OpenPacketDecoder): StemFile {
  const { sampleRate, channelCount, length, priming, packetOffsets, packetSizes } = track;
  /** In the order of their last use. */
  const cache = new Map<number, Planes>();
  let decoder: PacketDecoder | null = null;
  /** Packets before it only warm the decoder up. */
  let keepFrom = 0;
  let failure: Error | null = null;
  let closed = false;
  let lastRead: Promise<unknown> = Promise.resolve();

  function requireOpen() {
    if (closed) throw closedError();
  }

  function openedDecoder(): PacketDecoder {
    if (decoder?.isOpen) return decoder;
    decoder = openDecoder(track, {
      decoded(packet, planes) {
        // Output that comes after the close must not fill the emptied cache, and the packets given
        // as a warm-up are dropped.
        if (closed || packet < keepFrom) return;
        const frames = planes[0]?.length ?? 0;
        if (frames === AAC_PACKET_FRAMES) cache.set(packet, planes);
        else failure = new StemFileError(`packet ${packet} decoded to ${frames} frames`);
      },
      failed(reason) {
        failure = reason instanceof Error ? reason : new StemFileError('the decoder failed');
      },
    });
    return decoder;
  }

  async function decodeRun(first: number, last: number) {
    // For packets 10 to 11 this starts at 8: 8 and 9 are decoded and thrown away, so that 10 is
    // exact. Near the start of the stream there are fewer to lead in.
    const lead = Math.max(0, first - PREROLL_PACKETS);
    const offset = packetOffsets[lead] ?? 0;
    const end = (packetOffsets[last] ?? 0) + (packetSizes[last] ?? 0);
    const bytes = await source.read(offset, end - offset);
    // The file may have been closed during the read; without this check a new decoder would be
    // opened that nothing closes.
    requireOpen();

    const { decode, flush } = openedDecoder();
    // Both are set before the first packet goes in, as a decoder may answer from within `decode`.
    failure = null;
    keepFrom = first;
    for (let packet = lead; packet <= last; packet += 1) {
      const at = (packetOffsets[packet] ?? 0) - offset;
      const packetEnd = at + (packetSizes[packet] ?? 0);
      if (at < 0 || packetEnd > bytes.length) throw new StemFileError(`packet ${packet} lies past the file's end`);
      decode(packet, bytes.subarray(at, packetEnd));
    }
    try {
      await flush();
    } finally {
      // Closing makes the flush fail, too.
      requireOpen();
    }
    if (failure) throw failure;
  }

  async function decodeMissing(first: number, last: number) {
    for (let packet = first; packet <= last; packet += 1) {
      if (cache.has(packet)) continue;
      let runEnd = packet;
      while (runEnd < last && !cache.has(runEnd + 1)) runEnd += 1;
      await decodeRun(packet, runEnd);
      packet = runEnd;
    }
    // A map lists its keys in the order they were put in, and `read` puts a used packet in again,
    // so those used longest ago go first. Packets of the present read are passed over, which lets
    // a long one exceed the limit.
    for (const packet of cache.keys()) {
      if (cache.size <= CACHED_PACKETS) break;
      if (packet < first || packet > last) cache.delete(packet);
    }
  }

  async function read(start: number, count: number): Promise<Planes> {
    requireOpen();
    const planes = silence(channelCount, count);
    const part = recordedPart(track, start, count);
    if (!part) return planes;
    const first = Math.floor((part.from + priming) / AAC_PACKET_FRAMES);
    // `part.to` is exclusive, hence the 1 taken off. With a priming of 2112, frames 0 to 997 lie
    // in packets 2 to 3, as 2112 / 1024 is 2.06 and 3109 / 1024 is 3.04.
    const last = Math.floor((part.to - 1 + priming) / AAC_PACKET_FRAMES);
    await decodeMissing(first, last);

    for (let packet = first; packet <= last; packet += 1) {
      const decoded = cache.get(packet);
      if (!decoded) throw new StemFileError(`packet ${packet} did not decode`);
      cache.delete(packet);
      cache.set(packet, decoded);
      // Negative for a packet that begins in the priming: packet 2 starts at -64 when that is
      // 2112, so frame 0 is its sample 64.
      const packetStart = packet * AAC_PACKET_FRAMES - priming;
      const from = Math.max(part.from, packetStart);
      const to = Math.min(part.to, packetStart + AAC_PACKET_FRAMES);
      for (const [channel, plane] of planes.entries()) {
        plane.set(decoded[channel]?.subarray(from - packetStart, to - packetStart) ?? [], from - start);
      }
    }
    return planes;
  }

  return {
    sampleRate,
    channelCount,
    length,
    read(start, count) {
      // One after the other, so that no packet is decoded twice at once; whether the one before succeeded or not.
      const answer = lastRead.then(() => read(start, count));
      lastRead = answer.catch(() => undefined);
      return answer;
    },
    close() {
      closed = true;
      decoder?.close();
      decoder = null;
      cache.clear();
    },
  };
}
