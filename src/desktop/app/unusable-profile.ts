import { accessSync, constants, existsSync, readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { PlainFailure } from './plain-failure';

/**
 * Refuses a profile on a disk that nobody may write, as a damaged one becomes by itself, and one that this user can't use
 * because it is another one's, or was used by another: root leaves files behind that nobody else may write. Without this,
 * each part of the application would fail in its own way.
 */
export function refuseUnusableProfile(folder: string, { user = process.getuid?.(), obstacle = obstacleTo } = {}): void {
  const isForeign = (path: string) =>
    statSync(path, { throwIfNoEntry: false })?.uid !== user && obstacle(path) === 'EACCES';
  let place = folder;
  while (!existsSync(place) && place !== dirname(place)) place = dirname(place);
  if (obstacle(place) === 'EROFS') throw new PlainFailure(`${place} is on a disk that can't be written`);
  const foreign = isForeign(place) ? place : place === folder && usedIn(folder).find(isForeign);
  if (foreign) throw new PlainFailure(`${foreign} belongs to another user`);
}

/** Other folders may be a drive's own, which are always root's. */
const usedIn = (folder: string) =>
  readdirSync(folder, { withFileTypes: true })
    .filter((one) => one.isFile() || one.name === 'browser')
    .map(({ name }) => join(folder, name));

/** The system's code for why a file or folder can't be written. */
function obstacleTo(path: string): unknown {
  try {
    accessSync(path, constants.W_OK);
    return null;
  } catch (error) {
    return error instanceof Error && 'code' in error ? error.code : null;
  }
}
