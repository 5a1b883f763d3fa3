import type { FieldEventName } from './log/names';

export type { FieldEventName };

/** The facts of a log line: plain data, without any path, link or name of the customer's. */
export type LogPayload = Readonly<Record<string, unknown>> & Locations;

/** A fact that names a location holds a word for it. The `filename` of a product is the store's, and may be told. */
type Locations = {
  readonly [Key in 'path' | 'localPath' | 'filePath' | 'url' | 'mediaUrl' | 'src']?: typeof BLANKED_PATH | LoopPath;
};

/** How a loop comes round, which its health is told with. */
type LoopPath = 'seamless' | 'crossfade' | 'none';

/** What every module logs through: a name from the catalogue and its facts. */
export interface Log {
  event(name: FieldEventName, payload?: LogPayload): void;
  warn(name: FieldEventName, payload?: LogPayload): void;
  error(name: FieldEventName, payload?: LogPayload): void;
}

export type LogLevel = keyof Log;

/** For a module that is given no log. */
export const silentLog: Log = { event: () => undefined, warn: () => undefined, error: () => undefined };

/** What stands in the log for a place on the customer's disk. */
export const BLANKED_PATH = '<path>';

/** The readable form of a caught failure; a value that isn't an error is never probed for a message. */
export function reasonOf(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}

/** The system's word for a failure, such as "ENOSPC". */
export function codeOf(failure: unknown): string {
  return failure instanceof Error && 'code' in failure && typeof failure.code === 'string' ? failure.code : 'unknown';
}
