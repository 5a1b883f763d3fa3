/*
 * Brings one file from its address to its final place: download to a temporary path, compare the
 * size, rename, complete the row. The order keeps an unchecked file away from the final path and a
 * row from being completed before its file is published. Nothing is caught here, so a failure at
 * any step reaches the caller.
 */
import type { FileRow } from '../../../db/schema';
import type { HeldDisk } from '../../held/held-disk';
import type { KeptCopies } from '../../held/kept-copies';
import { tempPathFor } from '../../policy/disk-names';
import type { DownloadPorts } from '../../ports';
import type { Attempt } from './attempts';
import type { Outcomes } from './outcomes';
import { publishByRename, verifyOnDiskSize } from './publish';
import type { Transfer } from './transfer';

/** Fetches a row from its address and completes it; rejects with the reason of a failure. */
export type FetchRow = (attempt: Attempt, row: FileRow, url: string) => Promise<void>;

export interface FetchParts {
  readonly held: HeldDisk;
  readonly kept: KeptCopies;
  readonly transfer: Transfer;
  readonly outcomes: Outcomes;
}

/** For every file that isn't a song's pack. */
export function createFileFetch(
  ports: Pick<DownloadPorts, 'disk' | 'log'>,
  { held, kept, transfer, outcomes }: FetchParts,
): FetchRow {
  return async (attempt, row, url) => {
    const { fileId } = row;
    const localPath = row.localPath ?? '';
    const temp = tempPathFor(localPath);
    // The only wait; the steps after it run in one go, with no other work in between.
    const served = await transfer(attempt, row, { url, to: temp, share: 1 });
    verifyOnDiskSize(ports.disk, temp, served.totalBytes);
    publishByRename({ ...ports, held }, fileId, temp, localPath);
    // The argument is evaluated first, so the kept copy is retired before the row is completed.
    outcomes.complete(fileId, served.totalBytes, served, kept.retire(fileId, localPath));
  };
}
