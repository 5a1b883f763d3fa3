import { DOWNLOAD_EVENT_SESSION_ID } from '../../../shared/playback/playback-report-rules';
import type { FileRow } from '../../db/schema';
import type { DownloadPorts } from '../ports';

/** Tells the service how a file of the store was fetched, with the next reports of plays. */
export type ReportDownload = (row: Pick<FileRow, 'fileId' | 'serveId'>, event: DownloadEvent, error?: string) => void;

type DownloadEvent = 'download_started' | 'download_completed' | 'download_failed';

export function createDownloadReports({
  reports,
  isAuthenticated,
  nowMs,
}: Pick<DownloadPorts, 'reports' | 'isAuthenticated' | 'nowMs'>): ReportDownload {
  return ({ fileId, serveId }, event, error) => {
    // Only what the service itself has given out has an id that it knows.
    if (!serveId || !isAuthenticated()) return;
    const now = nowMs();
    reports.queue({
      sessionId: DOWNLOAD_EVENT_SESSION_ID,
      serveId,
      fileId,
      event,
      error: error ?? null,
      eventTimestamp: new Date(now).toISOString(),
      createdAt: Math.floor(now / 1000),
    });
  };
}
