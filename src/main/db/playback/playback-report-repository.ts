import type { PlaybackLogFilter } from '../../../shared/ipc/reporting';
import { DOWNLOAD_EVENT_SESSION_ID } from '../../../shared/playback/playback-report-rules';
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { type PlaybackEventRow, playbackEvents } from '../schema';
import { insertInto, type RowOf, rowColumns, without } from '../table';

type Required = 'sessionId' | 'serveId' | 'fileId' | 'event' | 'eventTimestamp' | 'createdAt';
type Optional = 'context' | 'milestone' | 'position' | 'durationPlayed' | 'error' | 'itemTitle';

/** `eventTimestamp` and `createdAt` tell the same instant. */
export type NewPlaybackEvent = Pick<PlaybackEventRow, Required> & Partial<Pick<PlaybackEventRow, Optional>>;

/** A report as it is sent. */
export type UnsentEvent = RowOf<typeof sentColumns>;

/** An event of the log, with what is known of its file. */
export interface LoggedEvent extends PlaybackEventRow {
  readonly fileTitle: string | null;
  readonly productTitle: string | null;
  readonly variantTitle: string | null;
  readonly productId: string | null;
}

/** The reports of plays and downloads, which wait here for a network however long that takes. */
export interface PlaybackReportRepository {
  queue(event: NewPlaybackEvent): void;
  /** The oldest come first. */
  getUnsent(limit?: number): UnsentEvent[];
  markSent(ids: readonly number[], atSec: number): void;
  /** The service refuses them for good: they are kept, and never sent again. */
  markRejected(ids: readonly number[]): void;
  /** Deletes what was sent more than a day ago. */
  cleanupOld(): void;
  /** The latest plays, without the downloads. */
  getEventLog(filter?: PlaybackLogFilter): LoggedEvent[];
  clearSent(): void;
  clear(): void;
}

const SENT_EVENT_MAX_AGE_SECONDS = 86_400;
const EVENT_LOG_LIMIT = 500;

const sentColumns = without(playbackEvents, ['item_title']);

const UNSENT = 'sent_at IS NULL AND rejected = 0';
const LOG_FILTERS: Readonly<Record<PlaybackLogFilter, string>> = {
  all: 'true',
  pending: UNSENT,
  sent: 'sent_at IS NOT NULL',
  rejected: 'rejected = 1',
};
const SOME = 'WHERE id IN (SELECT value FROM json_each(?))';

export function createPlaybackReportRepository(deps: RepositoryDeps): PlaybackReportRepository {
  const { db, clock } = resolveDeps(deps);
  return {
    queue(event) {
      const row = { ...event, rejected: 0 } as const;
      db.statement<[object]>(insertInto(playbackEvents, row)).run(row);
    },
    getUnsent: (limit = 100) =>
      db
        .statement<[number], UnsentEvent>(
          `SELECT ${rowColumns(sentColumns)} FROM playback_events WHERE ${UNSENT} ORDER BY created_at, id LIMIT ?`,
        )
        .all(limit),
    markSent: (ids, atSec) =>
      void db
        .statement<[number, string]>(`UPDATE playback_events SET sent_at = ? ${SOME}`)
        .run(atSec, JSON.stringify(ids)),
    markRejected: (ids) =>
      void db.statement<[string]>(`UPDATE playback_events SET rejected = 1 ${SOME}`).run(JSON.stringify(ids)),
    cleanupOld: () =>
      void db
        .statement<[number]>('DELETE FROM playback_events WHERE sent_at < ?')
        .run(clock() - SENT_EVENT_MAX_AGE_SECONDS),
    getEventLog: (filter = 'all') =>
      db
        .statement<[string, number], LoggedEvent>(
          `SELECT ${rowColumns(playbackEvents)}, files.filename AS fileTitle, files.product_title AS productTitle,
              files.variant_title AS variantTitle, files.product_id AS productId
            FROM playback_events LEFT JOIN files ON files.file_id = playback_events.file_id
            WHERE session_id <> ? AND ${LOG_FILTERS[filter]}
            ORDER BY event_timestamp DESC, id DESC LIMIT ?`,
        )
        .all(DOWNLOAD_EVENT_SESSION_ID, EVENT_LOG_LIMIT),
    clearSent: () => void db.statement<[]>('DELETE FROM playback_events WHERE sent_at IS NOT NULL').run(),
    clear: () => void db.statement<[]>('DELETE FROM playback_events').run(),
  };
}
