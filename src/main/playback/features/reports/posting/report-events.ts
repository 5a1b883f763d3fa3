/*
 * Maps a stored report row to the snake_case event that the service takes. A download report
 * carries only the common fields, while a playback report adds its session, position and whatever
 * other details the row holds.
 */
import { isDownloadReportRow } from '../../../../../shared/playback/playback-report-rules';
import type { UnsentEvent } from '../../../../db/playback/playback-report-repository';

/** A report as the service takes it; it finds the file's owners by the serve id alone. */
export interface ReportEvent {
  /** The serve id. */
  readonly id: string;
  readonly event: string;
  readonly timestamp: string;
  readonly error?: string;
  readonly session_id?: string;
  readonly position?: number | null;
  readonly milestone?: string;
  readonly duration_played?: number;
  readonly context?: string;
}

export function reportEventOf(row: UnsentEvent): ReportEvent {
  const { sessionId, serveId, event, eventTimestamp, error, position, milestone, durationPlayed, context } = row;
  const common = { id: serveId, event, timestamp: eventTimestamp, ...(error && { error }) };
  if (isDownloadReportRow(sessionId)) return common;
  // `position` goes out even when it is null. A duration of 0 is kept too, because it is tested
  // against null, not for truth.
  return {
    ...common,
    session_id: sessionId,
    position,
    ...(milestone && { milestone }),
    ...(durationPlayed !== null && { duration_played: durationPlayed }),
    ...(context && { context }),
  };
}
