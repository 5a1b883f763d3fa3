/*
 * Checks four small helpers that settle what counts when calls overlap: questions, runs, a read
 * against a push, and names in a registry. Each test makes the calls overlap on purpose and then
 * looks at which of them had an effect. No timers are used, so the order rests on promises alone.
 */
import { expect, it } from 'vitest';
import { collectRuns } from './collect-runs';
import { latest } from './latest';
import { readThenFollow } from './read-then-follow';
import { type Registry, register } from './registry';

it('counts only the answer to the latest question', () => {
  const ask = latest();
  const first = ask();
  const second = ask();
  expect([first(), second()]).toEqual([false, true]);
  // Closing counts as a third question whose answer nobody holds, so the second no longer matches
  // the count.
  ask.close();
  expect(second()).toBe(false);
});

it('makes one more run of all that is asked for meanwhile, also after one that failed', async () => {
  const runs: number[] = [];
  const ask = collectRuns(async () => {
    runs.push(runs.length);
    if (runs.length === 1) throw new Error('Refused');
  });
  const first = ask();
  // Both calls come while the first run is still open, so they share one follow-up, which starts
  // although that run is refused.
  const later = [ask(), ask()];
  await expect(first).rejects.toThrow('Refused');
  await Promise.all(later);
  expect(runs).toHaveLength(2);
  await ask();
  expect(runs).toHaveLength(3);
});

it.each([
  ['the read when no push has come', false, ['read']],
  ['only the push that came first', true, ['push']],
])('takes %s', async (_, pushes, expected) => {
  const taken: string[] = [];
  let push: (value: string) => void = () => undefined;
  const read = Promise.resolve('read');
  const stop = readThenFollow({
    read: () => read,
    follow: (listener) => {
      push = listener;
      return () => undefined;
    },
    take: (value) => taken.push(value),
  });
  if (pushes) push('push');
  // The helper attached its own handler to this same promise earlier, so that handler has run once
  // this wait is over.
  await read;
  await Promise.resolve();
  expect(taken).toEqual(expected);
  stop();
});

it('removes only what it has registered itself', () => {
  let registry: Registry<string> = {};
  const place = {
    get: () => registry,
    set(next: Registry<string>) {
      registry = next;
    },
  };
  const leave = register('store', 'first', place);
  register('store', 'second', place);
  // The name now holds "second", which differs from the "first" that this call put there, so the
  // registry stays as it is.
  leave();
  expect(registry).toEqual({ store: 'second' });
});
