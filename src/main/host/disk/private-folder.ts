import { chmodSync, mkdirSync } from 'node:fs';
import { attempt } from '../../../shared/values/attempt';

/**
 * Makes a folder that only its owner may look into. One that is there already is closed to others only when it is the
 * application's `own`. What can't be done is told by whoever needs the folder next.
 */
export function makePrivateFolder(path: string, { own }: { own: boolean }): void {
  attempt(() => {
    mkdirSync(path, { recursive: true, mode: 0o700 });
    if (own) chmodSync(path, 0o700);
  }, undefined);
}
