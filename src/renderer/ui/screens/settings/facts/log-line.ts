import type { PlaybackLogFilter, PlaybackLogRow } from '../../../../../shared/ipc/reporting';

export const LOG_FILTERS: readonly { readonly filter: PlaybackLogFilter; readonly label: string }[] = [
  { filter: 'all', label: 'All' },
  { filter: 'pending', label: 'Pending' },
  { filter: 'sent', label: 'Sent' },
  { filter: 'rejected', label: 'Rejected' },
];

/** A report of a play as it stands in the log. */
export interface LogLine {
  /** Unix seconds; null when it can't be read. */
  readonly at: number | null;
  readonly title: string;
  readonly event: string;
  readonly milestone: string;
  /** The service counts a play from here on. */
  readonly countsPlay: boolean;
  readonly position: string;
  readonly status: LogStatus;
}

export type LogStatus = 'Pending' | 'Sent' | 'Rejected';

const NOTHING = '—';

/** The milestones after which a play is one. */
const COUNTED: readonly unknown[] = ['time_30', 'percent_100'];

export function logLine(row: PlaybackLogRow): LogLine {
  const { event_timestamp: stamp, event, milestone, position } = row;
  const at = Date.parse(stamp ?? '') / 1000;
  return {
    at: Number.isNaN(at) ? null : at,
    title: row.product_title ?? row.item_title ?? row.file_title ?? NOTHING,
    event: event ?? NOTHING,
    milestone: milestone ?? NOTHING,
    countsPlay: COUNTED.includes(milestone),
    position: position === null ? NOTHING : `${position}s`,
    status: row.rejected ? 'Rejected' : row.sent_at ? 'Sent' : 'Pending',
  };
}
