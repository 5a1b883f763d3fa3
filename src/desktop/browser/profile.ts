import { readFileSync, readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { PlainFailure } from '../app/plain-failure';
import { killGroup } from './launch';
import { changePreferences } from './preferences';

const END_LIMIT_MS = 3000;
const LOOK_EVERY_MS = 20;

/**
 * Makes the browser's profile ready for a new browser. One that an earlier, killed process left is just ending: a new one
 * would hand its window over to it and end with it. The browser marks wrong words of the languages.
 */
export async function prepareProfile(folder: string, languages: readonly string[] = []): Promise<void> {
  for (let waitedMs = 0; ; waitedMs += LOOK_EVERY_MS) {
    const owner = ownerOf(folder);
    if (owner === null) break;
    // It hangs, and nobody else would end it: whoever asks is this profile's only application.
    if (waitedMs === END_LIMIT_MS) killGroup(owner);
    if (waitedMs >= 2 * END_LIMIT_MS) throw new PlainFailure(`Another browser uses the profile ${folder}`);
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

export const isInUse = (folder: string) => ownerOf(folder) !== null;

/**
 * The process of the browser that uses the profile. The lock is a link to the computer's name and the process's number. After
 * a power cut that number may be anybody's, the user's own browser included.
 */
function ownerOf(folder: string): number | null {
  try {
    const owner = Number(readlinkSync(join(folder, 'SingletonLock')).split('-').at(-1));
    // The browser writes its command line anew, with spaces between the switches.
    const line = readFileSync(`/proc/${owner}/cmdline`, 'utf8').replaceAll('\0', ' ').trimEnd();
    return `${line} --`.includes(` --user-data-dir=${folder} --`) ? owner : null;
  } catch {
    // No lock, or nobody behind it.
    return null;
  }
}
