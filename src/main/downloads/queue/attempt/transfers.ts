/*
 * Carries bytes from a url to disk for the two kinds of row. A plain file goes the whole way here:
 * to a temp path, through the size check, by rename to its place, then to complete. For a pack the
 * single steps are handed out in forPacks, for the pack code to call. Both share transfer, which
 * ties the network call to the attempt's abort signal, so a row needs a running attempt before
 * either starts.
 */
import type { FileRow } from '../../../db/schema';
import type { Emit } from '../../events';
import type { HeldDisk } from '../../held/held-disk';
import type { KeptCopies } from '../../held/kept-copies';
import type { ServiceMusicDownloads, SongPackSteps } from '../../parts';
import { tempPathFor } from '../../policy/disk-names';
import type { DownloadPorts, TransferResult } from '../../ports';
import type { QueuePass } from '../queue-pass';
import { tellProgress } from '../tell';
import type { Attempt, Attempts } from './attempts';
import type { Outcomes } from './outcomes';
import { publishByRename, verifyOnDiskSize } from './publish';

/** Brings a row's bytes from their address to their place. */
export interface Transfers {
  fetchPlain(row: FileRow, url: string): Promise<void>;
  readonly forPacks: SongPackSteps;
}

export interface TransferPorts extends Pick<DownloadPorts, 'http' | 'disk' | 'log'> {
  readonly emit: Emit;
  readonly attempts: Attempts;
  readonly held: HeldDisk;
  readonly kept: KeptCopies;
  readonly pass: Pick<QueuePass, 'processQueue'>;
  readonly serviceMusic: ServiceMusicDownloads;
  readonly progressThrottleMs: number;
  readonly complete: Outcomes['complete'];
}

/** Landing a pack fills the rest. */
const NETWORK_SHARE_OF_PACK = 0.9;

export function createTransfers(ports: TransferPorts): Transfers {
  const { http, disk, emit, attempts, held, kept, pass, serviceMusic, progressThrottleMs, complete } = ports;

  function attemptOf({ fileId }: FileRow): Attempt {
    const attempt = attempts.of(fileId);
    if (!attempt) throw new Error('The download was stopped');
    return attempt;
  }

  /**
   * How far the bytes have got is told and remembered with the attempt, but not stored: each write would hold up the whole
   * process until the disk, which is busy with this very download, has taken it.
   */
  async function transfer(
    attempt: Attempt,
    row: FileRow,
    url: string,
    path: string,
    share: number,
  ): Promise<TransferResult> {
    const { signal } = attempt;
    const { completion, cancel } = http.downloadFileWithCancel(url, path, {
      progressThrottleMs,
      onProgress(received) {
        if (signal.aborted) return;
        // Rounded down after scaling: at a share of 0.9, 50 percent becomes 45 and 100 becomes 90.
        // The byte counts aren't scaled.
        const progress = { ...received, percent: Math.floor(received.percent * share) };
        attempt.report(progress);
        tellProgress(emit, row, progress);
        if (share === 1) serviceMusic.noteProgress(row.fileId, progress.downloadedBytes, progress.totalBytes);
      },
    });
    const stop = () => void cancel();
    signal.addEventListener('abort', stop);
    try {
      return await completion;
    } finally {
      // Without this a later abort would call cancel on a transfer that has already ended.
      signal.removeEventListener('abort', stop);
    }
  }

  return {
    async fetchPlain(row, url) {
      const { fileId } = row;
      const localPath = row.localPath ?? '';
      const temp = tempPathFor(localPath);
      const served = await transfer(attemptOf(row), row, url, temp, 1);
      // Checked while still under the temp name, so that a file cut short doesn't replace what
      // stands at localPath. An expected size of 0 or less passes unchecked.
      verifyOnDiskSize(disk, temp, served.totalBytes);
      publishByRename(ports, fileId, temp, localPath);
      // kept.retire runs before complete, being its argument, and its answer becomes
      // replacedHeldCopy. It comes after the rename, so the kept copy isn't retired before the new
      // file is in place.
      complete(fileId, served.totalBytes, served, kept.retire(fileId, localPath));
    },
    forPacks: {
      async transfer(row, url, path) {
        const attempt = attemptOf(row);
        const served = await transfer(attempt, row, url, path, NETWORK_SHARE_OF_PACK);
        // The network part is over, so the queue is asked at once whether another file may start
        // while this one is unpacked.
        attempt.unpack();
        pass.processQueue();
        return served;
      },
      verifyOnDiskSize: (path, bytes) => verifyOnDiskSize(disk, path, bytes),
      emitProgress: (row, downloadedBytes, totalBytes, percent, phase) =>
        tellProgress(emit, row, { downloadedBytes, totalBytes, percent }, phase),
      deleteIfExists: held.deleteIfExists,
      exists: disk.exists,
      retireKeptCopy: kept.retire,
      complete(fileId, ...landed) {
        // Deleted meanwhile: whoever runs the attempt clears its folder away.
        if (attempts.of(fileId)) complete(fileId, ...landed);
      },
    },
  };
}
