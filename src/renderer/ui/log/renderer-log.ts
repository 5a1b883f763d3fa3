import type { CorvaneAPI } from '../../../preload/corvane-api';
import type { LogEntry } from '../../../shared/ipc/shell';
import { type FieldEventName, type Log, type LogLevel, type LogPayload, silentLog } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';

/** What a window logs: the field's three levels, and two that only a developer's console hears. */
export interface RendererLog extends Log {
  debug(name: string, payload?: LogPayload): void;
  info(name: string, payload?: LogPayload): void;
}

/** The parts of a window's bridge that its log needs; the output window has no `app`. */
export interface LogBridge {
  readonly diagnostics: { readonly log: (entry: LogEntry) => void };
  readonly app?: Pick<CorvaneAPI['app'], 'isPackaged'>;
}

const nothing = () => undefined;
export const silentRendererLog: RendererLog = { ...silentLog, debug: nothing, info: nothing };

let packaged: boolean | undefined;

/** Asked once a page, and not while it begins: the page stands still until the answer is there. */
export function isPackagedPage({ app }: Pick<LogBridge, 'app'>): boolean {
  if (!app) return packaged ?? false;
  packaged ??= attempt(() => app.isPackaged() === true, false);
  return packaged;
}

/** The window's way to the field log, where the main process writes each line beside its own. */
export function createRendererLog(bridge: LogBridge): RendererLog {
  const at =
    (level: LogLevel) =>
    (name: FieldEventName, payload: LogPayload = {}) =>
      bridge.diagnostics.log({
        level,
        tag: name,
        msg: attempt(() => JSON.stringify(payload), '{"error":"payload not serialisable"}'),
      });
  // The mirror replaces the console's own members, so each call looks them up.
  const onConsole = (level: 'debug' | 'info') => (name: string, payload?: LogPayload) => {
    if (!isPackagedPage(bridge)) console[level](name, ...(payload ? [payload] : []));
  };
  return {
    event: at('event'),
    warn: at('warn'),
    error: at('error'),
    debug: onConsole('debug'),
    info: onConsole('info'),
  };
}
