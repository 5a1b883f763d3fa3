import { readFileSync, renameSync } from 'node:fs';
import { codeOf } from '../../../shared/log';
import { replaceFile } from './one-file/replace-file';

/** The settings file on the disk, at a path fixed when it is opened. */
export function createSettingsDisk(path: string, now: () => number) {
  return {
    read(): string | null {
      try {
        return readFileSync(path, 'utf8');
      } catch (failure) {
        if (codeOf(failure) === 'ENOENT') return null;
        throw failure;
      }
    },
    // It holds the sign-in session: nobody else on this computer reads it.
    replace: (text: string) => replaceFile(path, text, { mode: 0o600 }),
    setAside: () => renameSync(path, `${path}.unreadable-${now()}`),
  };
}
