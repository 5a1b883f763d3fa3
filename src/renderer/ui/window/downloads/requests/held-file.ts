import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { DOWNLOAD_NOT_REMOVED } from '../../../../../shared/customer-copy/files';
import type { Result } from '../../../../../shared/values/result';

/** Null when it was done, else a sentence for the operator. */
export type Refusal = string | null;

type Manager = CorvaneAPI['downloadManager'];

/** Fetches what the seller has put in a file's place; without a name the file keeps its own. */
export const updateDownload = (
  door: Pick<Manager, 'refreshDownload'>,
  fileId: string,
  filename: string | null = null,
): Promise<Refusal> => refusalOf(door.refreshDownload(fileId, filename), 'Could not update that file.');

export const removeDownload = (door: Pick<Manager, 'deleteDownload'>, fileId: string): Promise<Refusal> =>
  removalOf(door.deleteDownload(fileId), DOWNLOAD_NOT_REMOVED);

/** The main process may know why something stays; these are the words when it doesn't. */
export const removalOf = (answer: Promise<Result>, words: string): Promise<Refusal> =>
  answer.then(
    ({ success, error = words }) => (success ? null : error),
    () => words,
  );

const refusalOf = (answer: Promise<{ readonly success: boolean }>, words: string): Promise<Refusal> =>
  answer.then(
    ({ success }) => (success ? null : words),
    () => words,
  );
