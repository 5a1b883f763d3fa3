/*
 * Drives registerReconnectSync by hand: captured listeners take the place of the window's network
 * messages, and fake timers that of the second in which a connection settles. The ports note their
 * names in one list, so a test sees which catch-up steps ran and when. A test makes a step fail by
 * handing setUp another port.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { type ReconnectPorts, registerReconnectSync } from './reconnect-sync';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setUp(ports: Partial<ReconnectPorts> = {}) {
  const listeners = new Map<string, () => void>();
  const ran: string[] = [];
  const log = createRecordingLog();
  const sync = registerReconnectSync({
    ipc: {
      handle: () => undefined,
      handleSync: () => undefined,
      on: (channel, listener) => void listeners.set(channel, listener),
    },
    checkForUpdates: () => ran.push('updates'),
    flushReports: () => ran.push('reports'),
    retryNetworkFailures() {
      ran.push('downloads');
      return { retried: 2 };
    },
    askOwedFullPacks: () => ran.push('full packs'),
    askOwedSongPads: () => ran.push('song pads'),
    // Goes through the global setTimeout, which the fake timers replace, so a test moves the clock
    // itself.
    after(ms, call) {
      const timer = setTimeout(call, ms);
      return () => clearTimeout(timer);
    },
    log,
    ...ports,
  });
  const goes = (edge: 'online' | 'offline') => listeners.get(`shell:network-${edge}`)?.();
  return { sync, ran, log, goes };
}

const everything = ['updates', 'reports', 'downloads', 'full packs', 'song pads'];

test('catches up once, a second after the first of several edges', () => {
  const { ran, goes, log } = setUp();
  goes('offline');
  goes('online');
  vi.advanceTimersByTime(600);
  // The pending settle is kept, not restarted: 600 + 399 ms is one short of the 1000 counted from
  // the first online edge.
  goes('online');
  vi.advanceTimersByTime(399);
  expect(ran).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(ran).toEqual(everything);
  vi.advanceTimersByTime(5000);
  expect(ran).toEqual(everything);
  expect(log.lines).toEqual([{ level: 'event', name: 'shell.reconnect.sync', payload: { retried: 2 } }]);
});

test('a connection that drops again meanwhile runs nothing', () => {
  const { sync, ran, goes, log } = setUp();
  goes('online');
  goes('offline');
  // Going offline leaves the timer running; whether there is a connection is looked at when it
  // ends.
  expect([sync.isOnline(), sync.settling()]).toEqual([false, true]);
  vi.runAllTimers();
  expect([ran, log.lines.map(({ name }) => name), sync.settling()]).toEqual([
    [],
    ['shell.reconnect.settled-offline'],
    false,
  ]);
});

test('a step that fails, now or later, does not stop the others', async () => {
  const { ran, goes, log } = setUp({
    flushReports: () => Promise.reject(new Error('refused')),
    retryNetworkFailures() {
      throw new Error('stuck');
    },
  });
  goes('online');
  // The async variant also lets promises settle, which the rejected flush needs before its warning
  // is logged.
  await vi.runAllTimersAsync();
  expect(ran).toEqual(['updates', 'full packs', 'song pads']);
  expect(log.lines.map(({ name, payload }) => [name, payload?.reason])).toEqual(
    expect.arrayContaining([
      ['shell.reconnect.retry-failed', 'stuck'],
      ['shell.reconnect.report-flush-failed', 'refused'],
    ]),
  );
});

test('a disposed settle never ends', () => {
  const { sync, ran, goes } = setUp();
  // Nothing is pending yet, so this call must do no harm; the second dispose clears the timer that
  // the online edge started.
  sync.dispose();
  goes('online');
  sync.dispose();
  vi.runAllTimers();
  expect(ran).toEqual([]);
});
