import { format } from 'node:util';
import { attempt } from '../../shared/values/attempt';
import type { LogRecord } from './writer';

const INSTALLED: unique symbol = Symbol.for('corvane.console-mirror.installed');

type Print = (...args: unknown[]) => void;

export interface MirroredConsole {
  warn: Print;
  error: Print;
  /** Set while a mirror is installed: what takes it away again. */
  [INSTALLED]?: () => void;
}

export interface ConsoleMirrorDeps {
  readonly console: MirroredConsole;
  readonly write: (record: LogRecord) => void;
  readonly onUncaughtException?: (handler: (failure: unknown) => void) => void;
  readonly onUnhandledRejection?: (handler: (failure: unknown) => void) => void;
}

/**
 * Copies the console's warnings and errors, and every uncaught failure, into the field log. An uncaught failure no longer
 * ends the process: nothing interrupts a service. Answers what puts the console back.
 */
export function installConsoleMirror(deps: ConsoleMirrorDeps): () => void {
  const { console, write } = deps;
  if (console[INSTALLED]) return console[INSTALLED];

  const own = { warn: console.warn, error: console.error };
  let mirroring = false;

  const mirrored =
    (level: keyof typeof own): Print =>
    (...args) => {
      own[level].apply(console, args);
      // A console call of the writer's own reaches only the terminal.
      if (mirroring) return;
      mirroring = true;
      attempt(() => write({ level, tag: 'console', msg: formatted(args), extra: stackIn(args) }), undefined);
      mirroring = false;
    };

  const uncaught = (kind: string) => (failure: unknown) => {
    // A failure that can't even be printed must not end the process from here.
    attempt(() => own.error.call(console, `[${kind}]`, failure), undefined);
    const msg = formatted([`[${kind}]`, failure]);
    attempt(() => write({ level: 'error', tag: 'uncaught', msg, extra: stackIn([failure]) }), undefined);
  };

  function uninstall(): void {
    if (console[INSTALLED] !== uninstall) return;
    Object.assign(console, own);
    delete console[INSTALLED];
  }

  console.warn = mirrored('warn');
  console.error = mirrored('error');
  console[INSTALLED] = uninstall;
  deps.onUncaughtException?.(uncaught('uncaughtException'));
  deps.onUnhandledRejection?.(uncaught('unhandledRejection'));
  return uninstall;
}

function formatted(args: readonly unknown[]): string {
  return attempt(() => format(...args), '[unformattable]');
}

/** The stack of the first argument that has one: an error is rarely the first. */
function stackIn(args: readonly unknown[]): { stack: string } | null {
  for (const arg of args) {
    if (typeof arg === 'object' && arg !== null && 'stack' in arg && typeof arg.stack === 'string') {
      return { stack: arg.stack };
    }
  }
  return null;
}
