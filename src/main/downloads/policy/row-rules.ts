import { wireAccessType } from '../../../shared/files/access-type';
import type { FileStatus } from '../../../shared/files/file-status';
import { songPackKindOf } from '../../../shared/files/song-packs';
import type { FileRow } from '../../db/schema';

type Access = Pick<FileRow, 'accessType' | 'lapses'>;

/** Nothing fetches such a file any more. */
export const isCohortDeadEnd = (status: FileStatus | null): boolean =>
  status === 'failed' || status === 'cancelled' || status === 'removed';

/** Whether queueing its item again fetches the file again: what is in the queue or here needs nothing. */
export const isRequeueableByQueue = isCohortDeadEnd;

/** A file that is asked for by itself may be one that a broken-off pull left in the queue without a place. */
export const isRequeueableExplicitly = (status: FileStatus | null): boolean =>
  status === 'pending' || isRequeueableByQueue(status);

/** A song's pack, whose path is a folder. Rows of earlier releases have other media types, so the name tells. */
export const isSongPackRow = ({ filename }: Pick<FileRow, 'filename'>): boolean => songPackKindOf(filename) !== null;

/** The id by which the service knows a file's item. */
export const itemIdOf = ({ productId, variantId }: Pick<FileRow, 'productId' | 'variantId'>): string =>
  variantId || productId;

export interface ExpectedSize {
  readonly expected: number;
  readonly source: 'served' | 'catalogue';
}

/** How large a completed file should be; null where nothing tells, or where the operator may have edited it. */
export function expectedCompletedBytes(
  row: Pick<FileRow, 'accessType' | 'localPath' | 'totalBytes' | 'downloadedBytes' | 'fileSize'>,
): ExpectedSize | null {
  if (row.accessType === 'user_media' || !row.localPath) return null;
  const served = row.totalBytes ?? row.downloadedBytes ?? 0;
  if (served > 0) return { expected: served, source: 'served' };
  // Only for what earlier releases fetched: the catalogue's sizes of stock files aren't always those served.
  const listed = row.fileSize ?? 0;
  return listed > 0 ? { expected: listed, source: 'catalogue' } : null;
}

export const loggedAccessType = ({ accessType, lapses }: Access): string | null =>
  accessType && wireAccessType(accessType, lapses === 1);

/** One word for all of them; null when none has an access. */
export function batchAccessType(rows: readonly Access[]): string | null {
  const words = new Set(rows.map(loggedAccessType));
  words.delete(null);
  return words.size > 1 ? 'mixed' : ([...words][0] ?? null);
}

const SECONDS_PER_DAY = 86_400;

/** Previews from before that time may go. */
export const previewCutoffSeconds = (nowSec: number, maxAgeDays: number): number =>
  nowSec - maxAgeDays * SECONDS_PER_DAY;

/** Whether a removed file's preview goes with time: what the customer keeps for good keeps its preview. */
export const isSweepablePreview = ({ accessType, lapses }: Access): boolean =>
  accessType === 'stock' || (accessType === 'store' && lapses === 1);
