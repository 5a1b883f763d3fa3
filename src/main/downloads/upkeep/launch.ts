import { reasonOf } from '../../../shared/log';
import type { FileRow } from '../../db/schema';
import type { AgainDoors } from '../doors/fetch-again';
import type { HeldDisk } from '../held/held-disk';
import type { KeptCopies } from '../held/kept-copies';
import type { KindOf } from '../held/row-kind';
import { asidePathFor } from '../policy/disk-names';
import type { ExpectedSize } from '../policy/row-rules';
import type { DownloadPorts } from '../ports';
import type { QueuePass } from '../queue/queue-pass';
import type { DurationBackfill } from './durations';

export interface LaunchParts {
  readonly held: HeldDisk;
  readonly kept: KeptCopies;
  readonly kindOf: KindOf;
  readonly again: AgainDoors;
  readonly pass: QueuePass;
  readonly durations: DurationBackfill;
}

/** Puts right what the last run left unfinished, and has the queue go on. */
export function createLaunch(
  {
    files,
    transact,
    disk,
    downloadsRoot,
    log,
  }: Pick<DownloadPorts, 'files' | 'transact' | 'disk' | 'downloadsRoot' | 'log'>,
  { held, kept, kindOf, again, pass, durations }: LaunchParts,
): () => Promise<void> {
  /** A file that was being swapped for its new version when the process ended stands aside. */
  function recoverAside({ fileId, localPath }: FileRow): void {
    if (!localPath || disk.exists(localPath) || !disk.exists(asidePathFor(localPath))) return;
    try {
      disk.rename(asidePathFor(localPath), localPath);
      log.event('downloads.publish.aside-recovered', { fileId });
    } catch (failure) {
      log.warn('downloads.publish.aside-recover-failed', { fileId, reason: reasonOf(failure) });
    }
  }

  /** Nothing is paused over a restart. What the file was before stays with it, or comes back when it can't be fetched. */
  function takeUp(row: FileRow, unfinished: readonly FileRow[]): void {
    const { fileId, localPath, status, completedAt } = row;
    held.deleteScratchSiblings(localPath);
    if (completedAt !== null) kept.remember(fileId, localPath, true);
    if (kept.adoptOrphan(row, unfinished) || status === 'pending') return;
    files.updateStatus(fileId, 'pending', { progress: 0, downloadedBytes: 0, errorMessage: null });
  }

  /** Answers the files that something has cut short on the disk since they were fetched. */
  async function findTruncated(): Promise<readonly string[]> {
    const truncated: string[] = [];
    for (const row of files.getByStatus('completed')) {
      const expected = kindOf(row).bytesExpected(row);
      const actual = expected && row.localPath ? await disk.sizeLater(row.localPath) : null;
      if (!expected || actual === null || actual >= expected.expected || !isUnchanged(row, expected)) continue;
      truncated.push(row.fileId);
      log.warn('downloads.reconcile.truncated', { fileId: row.fileId, actual, ...expected });
    }
    return truncated;
  }

  const isUnchanged = ({ fileId, localPath }: FileRow, { expected }: ExpectedSize): boolean => {
    const now = files.getById(fileId);
    return (
      now?.status === 'completed' &&
      now.localPath === localPath &&
      kindOf(now).bytesExpected(now)?.expected === expected
    );
  };

  return async () => {
    disk.mkdirRecursive(downloadsRoot);
    held.emptyBin();
    const unfinished = files.getIncomplete();
    unfinished.forEach(recoverAside);
    transact(() => {
      for (const row of unfinished) takeUp(row, unfinished);
    });
    pass.processQueue();
    durations.scheduleAfterLaunch();

    // Thousands of files may be here, so nothing waits for this. Each plays on until its new copy has landed.
    const truncated = await findTruncated();
    const requeued = truncated.filter((fileId) => again.startTaggedRefresh(fileId, 'silent').success);
    if (requeued.length === 0) return;
    log.event('downloads.reconcile.requeued', { count: requeued.length });
    pass.takeQueued();
  };
}
