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
  /** The last one given out, in whichever session: to a slide as it was loaded, or ahead to one that a crossfade brings. */
  occupancyId: number;
}

/** An occupancy that no slide has had, nor was promised: a player's late word then never passes for another's. */
export function newOccupancy(core: SessionCore): number {
  core.occupancyId += 1;
  return core.occupancyId;
}
