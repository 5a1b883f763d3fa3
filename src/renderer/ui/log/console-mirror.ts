import type { Log } from '../../../shared/log';
import type { ConsoleLine } from '../../../shared/log/facts';
import { attempt } from '../../../shared/values/attempt';
import { isObject } from '../../../shared/values/json';

export interface ConsoleMirrorOptions {
  readonly console: Pick<Console, 'warn' | 'error'> & Partial<Pick<Console, Verbose>>;
  readonly log: Pick<Log, 'warn' | 'error'>;
  /** The window. */
  readonly target: Pick<Window, 'addEventListener'>;
  /** On an operator's computer the levels meant for developers print nothing. Asked when there is something to print. */
  readonly isPackaged?: () => boolean;
}

type Verbose = (typeof VERBOSE)[number];
const VERBOSE = ['log', 'info', 'debug'] as const;

/**
 * Copies the console's warnings and errors, and whatever failure nobody has handled, into the field log: on an operator's
 * computer nobody reads the console.
 */
export function installRendererConsoleMirror({
  console,
  log,
  target,
  isPackaged = () => false,
}: ConsoleMirrorOptions): void {
  let mirroring = false;
  for (const level of VERBOSE) {
    const print = console[level]?.bind(console);
    if (print) console[level] = (...args: unknown[]) => void (isPackaged() || print(...args));
  }

  for (const level of ['warn', 'error'] as const) {
    const print = console[level].bind(console);
    console[level] = (...args: unknown[]) => {
      print(...args);
      // The log itself may have something to say on the console.
      if (mirroring) return;
      mirroring = true;
      attempt(() => log[level](`console.${level}`, lineOf(args.map(textOf).join(' '), args)), undefined);
      mirroring = false;
    };
  }

  target.addEventListener('error', ({ message, error, filename, lineno, colno }) => {
    // What the browser itself reports comes without an error, whose stack would tell the place.
    const place = filename ? [{ stack: `${message}\n    at ${filename}:${lineno}:${colno}` }] : [];
    log.error('uncaught', lineOf(message || 'Unknown error', [error, ...place]));
  });
  target.addEventListener('unhandledrejection', ({ reason }) => {
    log.error('unhandled-rejection', lineOf(textOf(reason), [reason]));
  });
}

function lineOf(msg: string, told: readonly unknown[]): ConsoleLine {
  const stack = told.map((value) => (isObject(value) ? value.stack : null)).find((found) => typeof found === 'string');
  return stack ? { msg, stack } : { msg };
}

function textOf(value: unknown): string {
  if (value instanceof Error) return `${value.name}: ${value.message}`;
  if (typeof value !== 'object' || value === null) return String(value);
  return attempt(() => JSON.stringify(value) ?? '[object]', '[unserialisable]');
}
