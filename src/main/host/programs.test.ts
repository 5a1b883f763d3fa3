import { expect, test } from 'vitest';
import { isAlive, runDetached, runProbe, sleep } from './programs';

test('a probe answers its output and status, and null when it could not run', () => {
  expect(runProbe('sh', ['-c', 'echo öl; exit 3'])).toEqual({ status: 3, stdout: 'öl\n' });
  expect(runProbe('no-such-program', [])).toEqual({ status: null, stdout: '' });
});

test.each(['true', 'no-such-program'])('a detached run of %s ends in done', async (program) => {
  await new Promise<void>((done) => runDetached(program, [], done));
});

test('a process is alive while it runs', () => {
  const { stdout } = runProbe('sh', ['-c', 'echo $$']);
  expect([isAlive(process.pid), isAlive(1), isAlive(Number(stdout))]).toEqual([true, true, false]);
});

test('a sleep holds the process', () => {
  const startedMs = performance.now();
  sleep(20);
  expect(performance.now() - startedMs).toBeGreaterThanOrEqual(19);
});
