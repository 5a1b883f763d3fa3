import type { PlaybackDiagnostics } from '../ports/diagnostics';
import type { SessionFeatures } from '../ports/features';
import type { SessionPorts } from '../ports/session-ports';
import type { RunningSession } from './running-session';
import type { SessionTimers } from './timers';

/** What every part of the session is made over. */
export interface SessionCore {
  readonly ports: SessionPorts;
  readonly timers: SessionTimers;
  readonly diagnostics: PlaybackDiagnostics;
  readonly features: SessionFeatures;
  /** Null while nothing is on air. */
  live: RunningSession | null;
  /** Of the last slide loaded, in whichever session. */
  occupancyId: number;
}
