import { type Log, reasonOf } from '../../shared/log';

export interface QuitStep {
  readonly name: string;
  run(): void;
}

/** Ends what runs, in order, and then the database; a step that fails doesn't keep the next ones from running. */
export function runQuitTeardown({
  log,
  steps,
  closeDatabase,
}: {
  log: Log;
  steps: readonly QuitStep[];
  closeDatabase(): void;
}): string[] {
  const completed: string[] = [];
  for (const { name, run } of steps) {
    try {
      run();
      completed.push(name);
    } catch (failure) {
      log.warn('shell.quit.step-failed', { step: name, reason: reasonOf(failure) });
    }
  }
  try {
    closeDatabase();
    completed.push('db.close');
  } catch (failure) {
    log.warn('shell.quit.db-close-failed', { reason: reasonOf(failure) });
  }
  return completed;
}
