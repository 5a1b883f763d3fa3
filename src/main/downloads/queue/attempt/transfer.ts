import type { FileRow } from '../../../db/schema';
import type { Emit } from '../../events';
import type { DownloadTuning } from '../../policy/tuning';
import type { DownloadPorts, TransferResult } from '../../ports';
import type { ServiceMusicDownloads } from '../../stock/service-music-downloads';
import { tellProgress } from '../tell';
import type { Attempt } from './attempts';

/**
 * Brings a row's bytes from their address to a path, until its attempt is stopped. They fill a share of its progress: what
 * comes after them fills the rest.
 */
export type Transfer = (
  attempt: Attempt,
  row: FileRow,
  from: { readonly url: string; readonly to: string; readonly share: number },
) => Promise<TransferResult>;

export interface TransferParts {
  readonly emit: Emit;
  readonly serviceMusic: ServiceMusicDownloads;
  readonly tuning: DownloadTuning;
}

/**
 * How far the bytes have got is told and remembered with the attempt, but not stored: each write would hold up the whole
 * process until the disk, which is busy with this very download, has taken it.
 */
export function createTransfer(
  { http }: Pick<DownloadPorts, 'http'>,
  { emit, serviceMusic, tuning }: TransferParts,
): Transfer {
  return async ({ signal, report }, row, { url, to, share }) => {
    signal.throwIfAborted();
    const { completion, cancel } = http.downloadFileWithCancel(url, to, {
      progressThrottleMs: tuning.progressThrottleMs,
      onProgress(received) {
        if (signal.aborted) return;
        const progress = { ...received, percent: Math.floor(received.percent * share) };
        report(progress);
        tellProgress(emit, row, progress);
        if (share === 1) serviceMusic.noteProgress(row.fileId, progress.downloadedBytes, progress.totalBytes);
      },
    });
    const stop = () => void cancel();
    signal.addEventListener('abort', stop);
    try {
      return await completion;
    } finally {
      signal.removeEventListener('abort', stop);
    }
  };
}
