import { type Log, reasonOf } from '../../../shared/log';

/** What is looked after by and by while the application runs. */
export interface Maintenance {
  start(): void;
  stop(): void;
}

export interface MaintenancePorts {
  readonly sweeps: Readonly<Record<string, () => unknown>>;
  /** None of it takes time from a service. */
  isServiceActive(): boolean;
  after(ms: number, run: () => void): () => void;
  readonly log: Log;
}

/** Clear of the start, which reads the disk. */
const FIRST_AFTER_MS = 60_000;
const EVERY_MS = 300_000;

export function createMaintenance({ sweeps, isServiceActive, after, log }: MaintenancePorts): Maintenance {
  let callOff = (): void => undefined;

  async function run(name: string, sweep: () => unknown): Promise<void> {
    try {
      await sweep();
    } catch (failure) {
      log.warn('downloads.maintenance.sweep-failed', { sweep: name, reason: reasonOf(failure) });
    }
  }

  function round(): void {
    callOff = after(EVERY_MS, round);
    if (isServiceActive()) return;
    for (const [name, sweep] of Object.entries(sweeps)) void run(name, sweep);
  }

  return {
    start() {
      callOff = after(FIRST_AFTER_MS, round);
    },
    stop: () => callOff(),
  };
}
