/*
 * Writes a line to the field log for each uncaught failure, change of power source, change of heat
 * and lost child process. `logSystemEvents` only registers listeners and keeps no state, so a
 * second call would log everything twice.
 */
import { type Log, reasonOf } from '../../../shared/log';
import type { ProcessExit } from './gpu-guard';

export interface SystemEventPorts {
  readonly platform: string;
  readonly power: {
    on(source: 'battery' | 'mains', listener: () => void): unknown;
    on(change: 'heat', listener: (state: string) => void): unknown;
  };
  readonly app: { on(event: 'child-process-gone', listener: (exit: ProcessExit) => void): unknown };
  readonly process: {
    on(kind: 'uncaughtException' | 'unhandledRejection', listener: (failure: unknown) => void): unknown;
  };
  readonly log: Log;
}

/** Tells the field log what the computer does under the application while it runs. */
export function logSystemEvents({ platform, power, app, process, log }: SystemEventPorts): void {
  for (const kind of ['uncaughtException', 'unhandledRejection'] as const) {
    // Anything can be thrown or rejected with, so the stack is added only for a real `Error`.
    process.on(kind, (failure) =>
      log.error('shell.process.uncaught', {
        kind,
        reason: reasonOf(failure),
        ...(failure instanceof Error && { stack: failure.stack }),
      }),
    );
  }
  for (const source of ['battery', 'mains'] as const) {
    power.on(source, () => log.event('shell.system.power-source', { source }));
  }
  power.on('heat', (state) => log.event('shell.system.thermal-state', { state }));
  // A lost GPU process is logged here on Linux but not on win32; other types are logged on every
  // platform.
  app.on('child-process-gone', ({ type, reason, exitCode }) => {
    // There, the guard of the graphics card tells of it.
    if (type !== 'GPU' || platform !== 'win32') log.warn('shell.system.child-process-gone', { type, reason, exitCode });
  });
}
