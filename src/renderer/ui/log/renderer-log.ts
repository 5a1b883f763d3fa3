import type { LogEntry } from '../../../shared/ipc/shell';
import type { FieldEventName, Log, LogLevel, LogPayload } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';

/** The window's way to the field log, where the main process writes each line beside its own. */
export function createRendererLog({ log }: { readonly log: (entry: LogEntry) => void }): Log {
  const at =
    (level: LogLevel) =>
    (name: FieldEventName, payload: LogPayload = {}) =>
      log({ level, tag: name, msg: attempt(() => JSON.stringify(payload), '{"error":"payload not serialisable"}') });
  return { event: at('event'), warn: at('warn'), error: at('error') };
}
