import type { ByteSource } from '../../../../../shared/stem-audio/byte-source';
import { createCueSoundLibrary } from './cue-sounds';
import swellUrl from './sounds/crash-swell.m4a?url';

/** The swell that a Talk pad comes in with; its height is 3 seconds in. */
export const SWELL_URL = swellUrl;

const addresses = import.meta.glob<string>('./sounds/**/*.wav', { query: '?url', import: 'default', eager: true });

/** The cue sounds that ship with the pages, for every song of a window. */
export const pageCueSounds = createCueSoundLibrary((file) => {
  const url = addresses[`./sounds/${file}`];
  if (url === undefined) throw new Error(`there is no cue sound ${file}`);
  return appFileByteSource(url);
});

/** One of the application's own small files, fetched whole. */
export async function appFileByteSource(url: string): Promise<ByteSource> {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`an app file answered ${answer.status}`);
  const bytes = new Uint8Array(await answer.arrayBuffer());
  return { size: bytes.length, read: async (offset, length) => bytes.subarray(offset, offset + length) };
}
