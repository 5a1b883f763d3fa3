/*
 * Feeds AAC packets to the browser's `AudioDecoder` and hands each decoded one on as planes under
 * its packet number, which travels through the decoder as a timestamp.
 */
import { AAC_PACKET_FRAMES } from '../../../../shared/stem-audio/mp4/mp4-audio';
import { silence } from '../../planes';
import type { OpenPacketDecoder } from './packet-decoder';

/** The browser's own decoder. */
export const openPlatformDecoder: OpenPacketDecoder = (format, { decoded, failed }) => {
  const { codec, sampleRate, channelCount: numberOfChannels, description } = format;
  /** Packets are told apart by the time they are stamped with, in microseconds. */
  const packetUs = (AAC_PACKET_FRAMES * 1_000_000) / sampleRate;

  const decoder = new AudioDecoder({
    output(audio) {
      const planes = silence(audio.numberOfChannels, audio.numberOfFrames);
      for (const [planeIndex, plane] of planes.entries()) audio.copyTo(plane, { planeIndex, format: 'f32-planar' });
      // Rounding undoes the rounding of the stamp: at 48 kHz packet 2 goes in as 42667, and 42667
      // / 21333.33 gives 2 again.
      const packet = Math.round(audio.timestamp / packetUs);
      audio.close();
      decoded(packet, planes);
    },
    error: failed,
  });
  decoder.configure({ codec, sampleRate, numberOfChannels, description });

  return {
    get isOpen() {
      return decoder.state === 'configured';
    },
    decode(packet, data) {
      // After a configure or a flush the decoder takes nothing but a key chunk first.
      decoder.decode(new EncodedAudioChunk({ type: 'key', timestamp: Math.round(packet * packetUs), data }));
    },
    flush: () => decoder.flush(),
    close() {
      // Closing twice would throw, and the decoder closes itself on an error.
      if (decoder.state !== 'closed') decoder.close();
    },
  };
};
