import { invoke, type Namespaces } from './define';
import type { Done, PlayContext } from './playback';

/** One event of the playback log; the times on this computer are Unix seconds. */
export interface PlaybackLogRow {
  readonly id: number;
  readonly session_id: string | null;
  readonly serve_id: string | null;
  readonly file_id: string | null;
  readonly event: string | null;
  readonly context: string | null;
  readonly milestone: string | null;
  /** Seconds into the media. */
  readonly position: number | null;
  readonly duration_played: number | null;
  readonly error: string | null;
  /** ISO 8601. */
  readonly event_timestamp: string | null;
  readonly created_at: number | null;
  /** Null while it waits to be posted. */
  readonly sent_at: number | null;
  /** 1 when the service refused it. */
  readonly rejected: number | null;
  readonly file_title: string | null;
  readonly product_title: string | null;
  readonly item_title: string | null;
}

export type PlaybackLogFilter = 'pending' | 'sent' | 'rejected' | 'all';

/** The reports of a preview that the editor plays by itself, and the log of all plays. Positions are seconds. */
export const reportingNamespaces = {
  reporting: {
    startSession: invoke<[fileId: string, context: PlayContext, options?: object], { started: boolean }>()(
      'reporting:start-session',
    ),
    endSession: invoke<[position: number], Done>()('reporting:end-session'),
    playing: invoke<[position: number], Done>()('reporting:playing'),
    paused: invoke<[position: number], Done>()('reporting:paused'),
    checkMilestones: invoke<[position: number], Done>()('reporting:check-milestones'),
    getLog: invoke<[filter?: PlaybackLogFilter], readonly PlaybackLogRow[]>()('playback:get-log'),
    clearSent: invoke<[], Done>()('playback:clear-sent'),
  },
} as const satisfies Namespaces;
