/*
 * Runs the helpers on real shell commands and processes, so it needs a system with `sh` and
 * `true`.
 */
import { expect, test } from 'vitest';
import { isAlive, runDetached, runProbe, runToEnd, sleep } from './programs';

test('a probe answers its output and status, and null when it could not run', () => {
  expect(runProbe('sh', ['-c', 'echo öl; exit 3'])).toEqual({ status: 3, stdout: 'öl\n' });
  expect(runProbe('no-such-program', [])).toEqual({ status: null, stdout: '' });
});

test.each(['true', 'no-such-program'])('a detached run of %s ends in done', async (program) => {
  // Passes only if `done` is called; a second call does nothing to a settled promise.
  await new Promise<void>((done) => runDetached(program, [], done));
});

test('a program that fails is told by its own words', async () => {
  await expect(runToEnd('sh', ['-c', 'echo " done "'])).resolves.toBe('done');
  await expect(runToEnd('sh', ['-c', 'echo no device >&2; exit 1'])).rejects.toThrow(/^no device$/);
  await expect(runToEnd('no-such-program', [])).rejects.toThrow('ENOENT');
});

test('a process is alive while it runs', () => {
  // The probe waits for the shell to end, so the process id that it printed belongs to nobody by
  // then.
  const { stdout } = runProbe('sh', ['-c', 'echo $$']);
  expect([isAlive(process.pid), isAlive(1), isAlive(Number(stdout))]).toEqual([true, true, false]);
});

test('a sleep holds the process', () => {
  const startedMs = performance.now();
  sleep(20);
  // Leaves a millisecond for the difference between the two clocks.
  expect(performance.now() - startedMs).toBeGreaterThanOrEqual(19);
});
