/*
 * Runs the teardown with a step or the close made to throw, and checks both the returned names and
 * the log.
 */
import { expect, test } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { runQuitTeardown } from './quit-teardown';

test('runs every step and the close, whichever fail, and names those that completed', () => {
  const ran: string[] = [];
  const step = (name: string) => ({ name, run: () => void ran.push(name) });
  const failing = (name: string) => ({
    name,
    run() {
      throw new Error(`${name} is stuck`);
    },
  });
  const log = createRecordingLog();
  const closeDatabase = () => void ran.push('close');
  const completed = runQuitTeardown({ log, steps: [step('first'), failing('second'), step('third')], closeDatabase });
  expect(completed).toEqual(['first', 'third', 'db.close']);
  expect(ran).toEqual(['first', 'third', 'close']);

  // With no steps and a failing close nothing is completed, so the answer is empty. The log is
  // shared with the run above, so the lines below hold one failure from each run.
  expect(runQuitTeardown({ log, steps: [], closeDatabase: failing('close').run })).toEqual([]);
  expect(log.lines.map(({ name, payload }) => [name, payload])).toEqual([
    ['shell.quit.step-failed', { step: 'second', reason: 'second is stuck' }],
    ['shell.quit.db-close-failed', { reason: 'close is stuck' }],
  ]);
});
