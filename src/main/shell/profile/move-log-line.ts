/*
 * Turns the outcome of the profile move into a log line held as plain data, to be written later.
 * Folders are cut down to their last name, which keeps the rest of the path out of the payload.
 */
import { basename } from 'node:path';
import type { FieldEvents, LogLevel } from '../../../shared/log';
import type { ProfileMove } from './relocate-legacy-profile';

type MoveEvent = `shell.profile-move.${'moved' | 'skipped' | 'deferred'}`;

/**
 * Indexing the mapped type makes a union with one member per event, which ties each name to its
 * own payload.
 */
export type MoveLogLine = {
  readonly [Name in MoveEvent]: { readonly level: LogLevel; readonly name: Name; readonly payload: FieldEvents[Name] };
}[MoveEvent];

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
