import { type FileStatus, IN_FLIGHT_FILE_STATUSES } from '../../../../shared/files/file-status';
import type { Db } from '../../db';
import { type FileRow, files } from '../../schema';
import { rowColumns } from '../../table';
import { DOWNLOADABLE_SQL } from '../my-media/live-user-media';

/** The download queue, which is the pending rows themselves, and the lists beside it; all in the order of the queue. */
export interface QueueReads {
  getByStatus(status: FileStatus): FileRow[];
  /** A list for each status asked for, in one query. */
  getByStatusesGrouped<Status extends FileStatus>(statuses: readonly Status[]): Record<Status, FileRow[]>;
  /** What is on its way, or waits for the operator. */
  getIncomplete(): FileRow[];
  /** The first but for the files that can't be fetched now. */
  getNextPending(except?: readonly string[]): FileRow | null;
  getPendingCount(): number;
}

// The last key orders the files of one item, which were queued within the same second.
const QUEUE_ORDER = 'ORDER BY priority DESC, created_at, rowid';

// Earlier versions could queue a file of the operator's own, or fail it: it is no download, whatever its row says.
const PENDING = `status = 'pending' AND ${DOWNLOADABLE_SQL}`;
const HELD_OR_DOWNLOAD = `(status IN ('completed', 'removed') OR ${DOWNLOADABLE_SQL})`;

export function createQueueReads(db: Db): QueueReads {
  const select = (condition: string) => `SELECT ${rowColumns(files)} FROM files WHERE ${condition} ${QUEUE_ORDER}`;
  const withStatuses = (statuses: readonly FileStatus[]) =>
    db
      .statement<[string], FileRow>(select(`status IN (SELECT value FROM json_each(?)) AND ${HELD_OR_DOWNLOAD}`))
      .all(JSON.stringify(statuses));

  return {
    getByStatus: (status) => withStatuses([status]),
    getByStatusesGrouped<Status extends FileStatus>(statuses: readonly Status[]) {
      const rows = statuses.length === 0 ? [] : withStatuses(statuses);
      const grouped = statuses.map((status) => [status, rows.filter((row) => row.status === status)]);
      return Object.fromEntries(grouped) as Record<Status, FileRow[]>;
    },
    getIncomplete: () => withStatuses(IN_FLIGHT_FILE_STATUSES),
    getNextPending: (except = []) =>
      db
        .statement<[string], FileRow>(
          `${select(`${PENDING} AND file_id NOT IN (SELECT value FROM json_each(?))`)} LIMIT 1`,
        )
        .get(JSON.stringify(except)),
    getPendingCount: () =>
      db.statement<[], { count: number }>(`SELECT count(*) AS count FROM files WHERE ${PENDING}`).get()?.count ?? 0,
  };
}
