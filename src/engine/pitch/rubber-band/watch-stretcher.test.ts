/*
 * Plays the processor's part against the watcher, with a bare event target as its port and a clock
 * moved by hand. Messages and deaths are delivered synchronously, so what the listener heard can
 * be compared right after them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { watchStretcher } from './watch-stretcher';

// The clock has to be replaced before a watcher sets its timeout.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A node of a processor that says what the test lets it say. */
function watched() {
  const heard: string[] = [];
  const port = Object.assign(new EventTarget(), { start: () => undefined });
  const node = { port, onprocessorerror: null } as unknown as AudioWorkletNode;
  const stop = watchStretcher(node, {
    ready: () => heard.push('ready'),
    failed: (reason) => heard.push(`failed: ${reason}`),
    died: (reason) => heard.push(`died: ${reason}`),
  });
  return {
    heard,
    stop,
    say: (data: object) => port.dispatchEvent(new MessageEvent('message', { data })),
    // Once the watcher has stopped, the handler is null and this does nothing.
    die: (details: object = {}) =>
      node.onprocessorerror?.(Object.assign(new Event('processorerror'), details) as ErrorEvent),
  };
}

it('hears the first answer alone, and a death at any time', () => {
  const { heard, say, die } = watched();
  // Neither ready nor failed, so it doesn't count as the first answer and the wait goes on.
  say({ type: 'starved' });
  say({ type: 'ready' });
  say({ type: 'failed', reason: 'late' });
  vi.advanceTimersByTime(10_000);
  die({ message: 'out of reach' });
  expect(heard).toEqual(['ready', 'died: out of reach']);
});

it('tells why there is no stretcher', () => {
  const failed = watched();
  failed.say({ type: 'failed', reason: 'no memory' });
  const silent = watched();
  // One millisecond short of the limit, so the next one alone brings the failure. The ready after
  // it comes too late to be heard.
  vi.advanceTimersByTime(4999);
  expect(silent.heard).toEqual([]);
  vi.advanceTimersByTime(1);
  silent.say({ type: 'ready' });
  const dead = watched();
  // Without a message, the reason falls back to the event's name. The death also clears the
  // timeout, so no second failure follows.
  dead.die();
  vi.advanceTimersByTime(10_000);
  expect([failed, silent, dead].map(({ heard }) => heard)).toEqual([
    ['failed: no memory'],
    ['failed: no ready within 5000 ms'],
    ['died: processorerror'],
  ]);
});

it('leaves nothing behind once it is stopped', () => {
  const { heard, stop, say, die } = watched();
  stop();
  say({ type: 'ready' });
  die();
  vi.advanceTimersByTime(10_000);
  expect(heard).toEqual([]);
});
