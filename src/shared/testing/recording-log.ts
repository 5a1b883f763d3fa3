import type { FieldEventName, Log, LogLevel, LogPayload } from '../log';

export interface LogLine {
  readonly level: LogLevel;
  readonly name: FieldEventName;
  readonly payload: LogPayload | undefined;
}

/** A log that keeps its lines for a test to read. */
export function createRecordingLog(): Log & { readonly lines: LogLine[] } {
  const lines: LogLine[] = [];
  const at = (level: LogLevel) => (name: FieldEventName, payload?: LogPayload) =>
    void lines.push({ level, name, payload });
  return { lines, event: at('event'), warn: at('warn'), error: at('error') };
}
