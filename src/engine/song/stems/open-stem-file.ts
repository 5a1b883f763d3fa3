import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { readStemAudio } from '../../../shared/stem-audio/stem-audio';
import { createAacStemFile } from './aac/aac-stem-file';
import type { OpenPacketDecoder } from './aac/packet-decoder';
import { openPlatformDecoder } from './aac/platform-decoder';
import { readAhead } from './read-ahead';
import type { StemFile } from './stem-file';
import { createWavStemFile } from './wav-stem-file';

/** Reads a stem's headers and no sample of it. Rejects with what is wrong with them, or with the source's own failure. */
export async function openStemFile(
  source: ByteSource,
  openDecoder: OpenPacketDecoder = openPlatformDecoder,
): Promise<StemFile> {
  const ahead = readAhead(source);
  const audio = await readStemAudio(ahead);
  return audio.format === 'wav'
    ? createWavStemFile(source, audio.wav)
    : createAacStemFile(ahead, audio.track, openDecoder);
}
