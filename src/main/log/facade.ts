import type { Log, LogPayload } from '../../shared/log';

/** Where a facade's lines go: the event's name and its facts, the level among them when it isn't "event". */
export type LogSink = (name: string, payload?: LogPayload) => void;

/** The log that every module of the main process writes through, over any sink. */
export function withSink(sink: LogSink): Log {
  return {
    event: (name, payload) => sink(name, payload),
    warn: (name, payload) => sink(name, { ...payload, level: 'warn' }),
    error: (name, payload) => sink(name, { ...payload, level: 'error' }),
  };
}
