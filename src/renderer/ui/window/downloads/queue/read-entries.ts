import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { AllDownloadedFiles } from '../../../../../shared/ipc/downloads';
import { numberOrNull, textOrNull } from '../../../../../shared/values/json';
import { clampPercent } from './percent';
import type { QueueEntries, QueueEntry, QueueStatus } from './queue-state';

/** The main process's buckets, and what the windows call them. */
const BUCKETS = [
  ['pending', 'queued'],
  ['downloading', 'downloading'],
  ['paused', 'paused'],
  ['failed', 'failed'],
  ['completed', 'completed'],
] as const;

/**
 * The whole queue as the main process has told it. `told` are the files that pushes have written or removed since it was
 * asked: how these stand is known better here.
 */
export function readEntries(
  files: Partial<AllDownloadedFiles>,
  { earlier, told, seq }: { readonly earlier: QueueEntries; readonly told: ReadonlySet<string>; readonly seq: number },
): { readonly entries: QueueEntries; readonly seq: number } {
  const entries = new Map<string, QueueEntry>();
  let reserved = seq;
  for (const [bucket, status] of BUCKETS) {
    const rows = files[bucket] ?? [];
    reserved += rows.length;
    for (const [index, row] of rows.entries()) {
      const known = earlier.get(row.file_id);
      const isTold = told.has(row.file_id);
      if (!row.file_id || (isTold && !known)) continue;
      // The first of a bucket is its most recent.
      const entry = entryOf(row, status, known, reserved - index);
      entries.set(row.file_id, isTold && known ? { ...entry, status: known.status, percent: known.percent } : entry);
    }
  }
  for (const fileId of told) {
    const known = earlier.get(fileId);
    if (known && !entries.has(fileId)) entries.set(fileId, known);
  }
  return { entries, seq: reserved };
}

function entryOf(row: DownloadedFile, status: QueueStatus, known: QueueEntry | undefined, seq: number): QueueEntry {
  const size = numberOrNull(row.file_size);
  return {
    fileId: row.file_id,
    status,
    percent: status === 'completed' ? 100 : clampPercent(numberOrNull(row.progress) ?? known?.percent ?? 0),
    productId: textOrNull(row.product_id) ?? known?.productId ?? null,
    variantId: textOrNull(row.variant_id) ?? known?.variantId ?? null,
    title: textOrNull(row.filename) ?? known?.title ?? null,
    productTitle: textOrNull(row.product_title) ?? known?.productTitle ?? null,
    fileSize: size !== null && size >= 0 ? size : (known?.fileSize ?? null),
    seq: known?.seq ?? seq,
  };
}
