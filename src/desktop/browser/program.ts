import { accessSync, constants, realpathSync, statSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { PlainFailure } from '../app/plain-failure';

const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

/**
 * Finds the browser: the one the setting names, or the first on the search path. What a distribution puts there is a
 * script that adds switches of its own, so the program it would start is taken where it is in its usual place.
 */
export function findBrowser({ setting, searchPath }: { setting?: string | undefined; searchPath: string }): string {
  if (setting) {
    if (isProgram(setting)) return setting;
    throw new PlainFailure(`DESKTOP_BROWSER names ${setting}, which is not a program`);
  }
  for (const name of names) {
    for (const folder of searchPath.split(delimiter)) {
      const found = join(folder, name);
      if (isProgram(found)) return behindWrapper(found, name);
    }
  }
  throw new PlainFailure('Chromium is not installed. On Debian: sudo apt-get install chromium');
}

function behindWrapper(found: string, name: string): string {
  const folder = dirname(realpathSync(found));
  const places = [
    join(folder, 'chrome'),
    join(folder, '../lib', name, name),
    join(folder, '../lib/chromium/chromium'),
    join(folder, '../lib64', name, name),
  ];
  return places.find(isProgram) ?? found;
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    // Not there, or not ours to run: the search goes on.
    return false;
  }
}
