import { accessSync, constants, existsSync, readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { PlainFailure } from './plain-failure';

/**
 * Refuses a profile that this user can't use because it is another one's, or was used by another: root leaves files
 * behind that nobody else may write. Without this, each part of the application would fail in its own way.
 */
export function refuseForeignProfile(folder: string, { user = process.getuid?.(), mayWrite = isWritable } = {}): void {
  const isForeign = (path: string) => statSync(path, { throwIfNoEntry: false })?.uid !== user && !mayWrite(path);
  let place = folder;
  while (!existsSync(place) && place !== dirname(place)) place = dirname(place);
  const foreign = isForeign(place) ? place : place === folder && usedIn(folder).find(isForeign);
  if (foreign) throw new PlainFailure(`${foreign} belongs to another user`);
}

/** Other folders may be a drive's own, which are always root's. */
const usedIn = (folder: string) =>
  readdirSync(folder, { withFileTypes: true })
    .filter((one) => one.isFile() || one.name === 'browser')
    .map(({ name }) => join(folder, name));

function isWritable(path: string): boolean {
  try {
    accessSync(path, constants.W_OK);
    return true;
  } catch (error) {
    // A disk that nobody may write, or what has gone meanwhile, is no question of whose it is.
    return !(error instanceof Error && 'code' in error && error.code === 'EACCES');
  }
}
