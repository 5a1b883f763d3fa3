import { basename } from 'node:path';
import type { FieldEventName, LogLevel, LogPayload } from '../../../shared/log';
import type { ProfileMove } from './relocate-legacy-profile';

export interface MoveLogLine {
  readonly level: LogLevel;
  readonly name: FieldEventName;
  readonly payload: LogPayload;
}

/** The move's line for the field log, which doesn't exist yet when the profile moves. */
export function profileMoveLogLine(move: ProfileMove): MoveLogLine {
  switch (move.kind) {
    case 'moved': {
      const { markerError, linkError } = move;
      const setAside = move.setAside === null ? null : basename(move.setAside);
      return {
        level: markerError || linkError ? 'warn' : 'event',
        name: 'shell.profile-move.moved',
        payload: { setAside, markerError, linkError },
      };
    }
    case 'skipped':
      return { level: 'event', name: 'shell.profile-move.skipped', payload: { reason: move.reason } };
    case 'deferred':
      return {
        level: 'warn',
        name: 'shell.profile-move.deferred',
        payload: { code: move.code, profile: basename(move.userData) },
      };
  }
}
