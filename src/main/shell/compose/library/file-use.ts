import type { Db } from '../../../db/db';
import type { Controller } from '../application/controller';
import type { Repositories } from '../application/repositories';

/** Dates a file as used now; the windows are told once that is stored. */
export function composeFileUse(
  { files }: Pick<Repositories, 'files'>,
  { afterCommit }: Pick<Db, 'afterCommit'>,
  { push }: Pick<Controller, 'push'>,
): (fileId: string) => void {
  return (fileId) => {
    files.markUsed(fileId);
    afterCommit(() => push('files:used', { fileId }));
  };
}
