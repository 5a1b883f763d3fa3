import type { DmTransfer } from '../../../shared/ipc/downloads';
import type { FileRow } from '../../db/schema';
import type { Emit } from '../events';
import { itemIdOf } from '../policy/row-rules';
import type { DownloadPorts, TransferProgress } from '../ports';

/** The file that a push is about. */
export const transferOf = (row: Pick<FileRow, 'fileId' | 'productId' | 'variantId'>): DmTransfer => ({
  fileId: row.fileId,
  productId: row.productId,
  variantId: row.variantId,
  itemId: itemIdOf(row),
});

export function tellProgress(emit: Emit, row: FileRow, progress: TransferProgress, status?: 'unpacking'): void {
  emit('download-manager:progress', { ...transferOf(row), ...progress, ...(status && { status }) });
}

/** Costs two queries and a message: many changes are told at once. */
export function tellQueue(emit: Emit, files: Pick<DownloadPorts['files'], 'getPendingCount' | 'getStats'>): void {
  emit('download-manager:queue-updated', { queueCount: files.getPendingCount(), stats: files.getStats() });
}
