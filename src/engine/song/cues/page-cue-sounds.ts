import { appFileByteSource } from '../stems/byte-sources';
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
