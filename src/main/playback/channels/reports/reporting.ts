/*
 * Passes what windows tell of their own previews on to the report desk, and answers requests for
 * the log of plays. Input is read leniently: an unreadable position or filter falls back to a
 * default, and only a start without a file id is turned down. Log rows are renamed on their way
 * out from the repository's fields to those of the contract.
 */
import { playLogProductName } from '../../../../shared/files/names/product-name';
import { contract } from '../../../../shared/ipc';
import type { PlaybackLogRow } from '../../../../shared/ipc/reporting';
import { choiceOf } from '../../../../shared/values/choice';
import { isObject, num, textOrNull } from '../../../../shared/values/json';
import type { LoggedEvent, PlaybackReportRepository } from '../../../db/playback/playback-report-repository';
import { readId } from '../../../utils/read-id';
import { type ChannelRegistry, register } from '../../../utils/register';
import type { PreviewReport, ReportDesk } from '../../features/playback-features';
import { DONE } from '../answers';

export interface ReportingPorts {
  readonly ipc: ChannelRegistry;
  readonly reports: Pick<PlaybackReportRepository, 'getEventLog' | 'clearSent'>;
  /** Reports the plays of a preview that a window plays by itself. */
  readonly preview: ReportDesk['preview'];
}

/**
 * Whatever isn't one of the three, undefined included, reads as 'all'.
 */
const readFilter = choiceOf(['pending', 'sent', 'rejected'], 'all');

/** The previews' reports, and the log of all plays. */
export function registerReportingIpc({ ipc, reports, preview }: ReportingPorts): void {
  // Makes the handler for one kind of report: told('end') called with { position: 12.5 } passes on
  // { kind: 'end', positionSec: 12.5 }. The window gets DONE whatever preview returns; only a
  // start hands preview's own answer back.
  const told = (kind: Exclude<PreviewReport['kind'], 'start'>) => (position: unknown) => {
    preview({ kind, positionSec: readPosition(position) });
    return DONE;
  };
  register(ipc, contract.reporting, {
    startSession(asked, context) {
      const fileId = readId(asked);
      if (fileId === null) return { started: false };
      return preview({ kind: 'start', fileId, context: textOrNull(context) ?? 'slide_view' });
    },
    playing: told('playing'),
    paused: told('paused'),
    checkMilestones: told('milestone'),
    endSession: told('end'),
    // The filter may stand alone or inside a record, so 'sent' and { filter: 'sent' } ask for the
    // same.
    getLog: (filter) => reports.getEventLog(readFilter(isObject(filter) ? filter.filter : filter)).map(logRowOf),
    clearSent() {
      reports.clearSent();
      return DONE;
    },
  });
}

/** Seconds; what can't be read is the start. */
function readPosition(position: unknown): number {
  return Math.max(0, num(isObject(position) ? position.position : position) ?? 0);
}

/**
 * Fields are copied one by one, so a new column shows up only once it is named here. The product
 * title isn't copied but worked out from the whole event.
 */
function logRowOf(event: LoggedEvent): PlaybackLogRow {
  return {
    id: event.id,
    session_id: event.sessionId,
    serve_id: event.serveId,
    file_id: event.fileId,
    event: event.event,
    context: event.context,
    milestone: event.milestone,
    position: event.position,
    duration_played: event.durationPlayed,
    error: event.error,
    event_timestamp: event.eventTimestamp,
    created_at: event.createdAt,
    sent_at: event.sentAt,
    rejected: event.rejected,
    file_title: event.fileTitle,
    product_title: playLogProductName(event),
    item_title: event.itemTitle,
  };
}
