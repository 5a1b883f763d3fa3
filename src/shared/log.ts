import type { FieldEventName, FieldEvents } from './log/names';

export type { FieldFacts } from './log/facts';
export { BLANKED_PATH } from './log/facts';
export type { FieldEventName, FieldEvents, FieldEventsCarrying } from './log/names';

/** Writes a line: a name from the catalogue, with the facts that a line of that name carries. */
export type FieldLogMethod = <Name extends FieldEventName>(name: Name, facts: FieldEvents[Name]) => void;

/** What every module logs through. */
export interface Log {
  readonly event: FieldLogMethod;
  readonly warn: FieldLogMethod;
  readonly error: FieldLogMethod;
}

/** The facts of any line, for what hands lines on. */
export type LogPayload = Readonly<Record<string, unknown>>;

export type LogLevel = keyof Log;

/** For a module that is given no log. */
export const silentLog: Log = { event: () => undefined, warn: () => undefined, error: () => undefined };

/** The readable form of a caught failure; a value that isn't an error is never probed for a message. */
export function reasonOf(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}

/** The system's word for a failure, such as "ENOSPC". */
export function codeOf(failure: unknown): string {
  return failure instanceof Error && 'code' in failure && typeof failure.code === 'string' ? failure.code : 'unknown';
}
