import { readFileSync, readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { PlainFailure } from '../app/plain-failure';
import { changePreferences } from './preferences';

const END_LIMIT_MS = 3000;
const LOOK_EVERY_MS = 20;

/**
 * Makes the browser's profile ready for a new browser. One that an earlier, killed process left is just ending: a new one
 * would hand its window over to it and end with it. The browser marks wrong words of the languages.
 */
export async function prepareProfile(folder: string, languages: readonly string[] = []): Promise<void> {
  for (let waitedMs = 0; isInUse(folder); waitedMs += LOOK_EVERY_MS) {
    if (waitedMs >= END_LIMIT_MS) throw new PlainFailure(`Another browser uses the profile ${folder}`);
    await pause(LOOK_EVERY_MS);
  }
  // After a change of the computer's name the browser would take its own old lock for another computer's.
  for (const name of ['SingletonLock', 'SingletonCookie', 'SingletonSocket'])
    rmSync(join(folder, name), { force: true });
  changePreferences(folder, (kept) => {
    if (String(kept.spellcheck?.dictionaries) === String(languages)) return kept;
    return {
      ...kept,
      browser: { ...kept.browser, enable_spellchecking: languages.length > 0 },
      spellcheck: { ...kept.spellcheck, dictionaries: languages },
    };
  });
}

/**
 * The lock is a link to the computer's name and the process's number. After a power cut that number may be anybody's,
 * the user's own browser included.
 */
export function isInUse(folder: string): boolean {
  try {
    const owner = Number(readlinkSync(join(folder, 'SingletonLock')).split('-').at(-1));
    return readFileSync(`/proc/${owner}/cmdline`, 'utf8').split('\0').includes(`--user-data-dir=${folder}`);
  } catch {
    // No lock, or nobody behind it.
    return false;
  }
}
