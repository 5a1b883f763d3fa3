/*
 * Builds a longer WAV from the warm-up sound's header.
 */
import { silentWavDataUrl } from '../frame/startup/audio-warmup';

/** Five silent seconds. */
export async function silentSound(): Promise<string> {
  const header = new DataView(await (await fetch(silentWavDataUrl())).arrayBuffer(), 0, 44);
  // 80,036 is the 80,000 data bytes plus 36 header bytes after this field.
  header.setUint32(4, 80_036, true);
  header.setUint32(40, 80_000, true);
  return URL.createObjectURL(new Blob([header, new Uint8Array(80_000)], { type: 'audio/wav' }));
}
