import { round } from '../../../../../shared/values/rounding';
import type { DownloadBatch } from '../state/state';

/** How far all files of a batch are together, in per cent. */
export function batchPercent({ fileIds, done, progress }: DownloadBatch): number {
  const percents = fileIds.map((id) => (done.includes(id) ? 100 : (progress[id] ?? 0)));
  return percents.length > 0 ? round(percents.reduce((sum, percent) => sum + percent, 0) / percents.length, 0) : 0;
}

/** Its files that have neither come nor failed. */
export const unsettledOf = ({ fileIds, done, failed }: DownloadBatch): readonly string[] =>
  fileIds.filter((fileId) => !done.includes(fileId) && !failed.includes(fileId));
