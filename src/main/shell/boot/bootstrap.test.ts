/*
 * Runs bootstrap against fake ports and checks the order of its steps. The fakes push a name into
 * one shared list as they are called, and a test compares that list with the expected sequence.
 * setUp starts the launch itself; a test then steers it by resolving the browser's readiness,
 * firing application events or closing the window. Where bootstrap waits for readiness, its
 * promise can't settle before becomeReady is called.
 */
import { describe, expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { type BootPorts, bootstrap, type GateVerdict } from './bootstrap';

/**
 * Two strikes without an abort this time: bootstrap turns that into attempt 2 with everAborted
 * true, since strikes above 0 suffice.
 */
const refused: GateVerdict = {
  ok: false,
  aborted: false,
  strikes: 2,
  reason: 'no room',
  retry: 'will-retry',
  abortLimit: 3,
};

function setUp({
  verdict = { ok: true },
  lock = true,
  isLong = false,
  ...ports
}: Partial<BootPorts> & { verdict?: GateVerdict; lock?: boolean; isLong?: boolean }) {
  const calls: string[] = [];
  const step =
    <Answer>(name: string, answer: Answer) =>
    () => {
      calls.push(name);
      return answer;
    };
  const listeners = new Map<string, (argument: never) => void>();
  let becomeReady = (): void => undefined;
  const ready = new Promise<void>((resolve) => {
    becomeReady = resolve;
  });
  let window: ReturnType<BootPorts['controllerWindow']> = null;
  const log = createRecordingLog();
  // An async function runs on the spot up to its first await, so the lock and the profile are
  // already in the list when setUp returns.
  const started = bootstrap({
    app: {
      requestSingleInstanceLock: step('lock', lock),
      whenReady: step('wait for ready', ready),
      focus: step('app to front', undefined),
      quit: step('quit', undefined),
      endWith: (_, { isTold }) => void calls.push(isTold ? 'end' : 'end with a box'),
      on: (event: string, listener: (argument: never) => void) => listeners.set(event, listener),
    },
    isMac: false,
    acceptedSchemes: ['own://'],
    routeLink: (url) => calls.push(`route ${url}`),
    ownProfile: step('own', undefined),
    gate: { isLong: () => isLong, pass: async () => step('gate', verdict)() },
    showMigrationAbort: async ({ attempt, everAborted }) => void calls.push(`abort screen ${attempt} ${everAborted}`),
    afterReady: async () => {
      calls.push('build');
      await Promise.resolve();
      calls.push('built');
    },
    controllerWindow: () => window,
    createControllerWindow() {
      calls.push('window');
      window = {
        isMinimized: () => true,
        restore: step('restore', undefined),
        show: step('show', undefined),
        focus: step('focus', undefined),
      };
    },
    installMenu: step('menu', undefined),
    log,
    ...ports,
  });
  const emit = (event: string, argument?: unknown) => listeners.get(event)?.(argument as never);
  const closeWindow = () => {
    window = null;
  };
  return { calls, log, started, becomeReady, emit, closeWindow };
}

test('starts the browser, then passes the gate and builds while that opens its window', async () => {
  const { calls, started, becomeReady } = setUp({});
  expect(calls).toEqual(['lock', 'own', 'wait for ready']);
  becomeReady();
  expect(await started).toBe(true);
  // 'window' comes before 'build' because the modules start in a then on the gate's promise, after
  // the window has been created in the same turn. 'menu' after 'built' shows that the launch waits
  // for the whole build.
  expect(calls.slice(3)).toEqual(['gate', 'window', 'build', 'built', 'menu']);
});

test('a gate with much to do is passed before there is a window', async () => {
  const { calls, started, becomeReady } = setUp({ isLong: true });
  becomeReady();
  expect(await started).toBe(true);
  // There is one 'gate' although bootstrap can pass it in two places: the early verdict is reused
  // after readiness.
  expect(calls).toEqual(['lock', 'own', 'gate', 'wait for ready', 'window', 'build', 'built', 'menu']);
});

test('a second start quits without passing the gate', async () => {
  const { calls, started } = setUp({ lock: false });
  expect(await started).toBe(false);
  expect(calls).toEqual(['lock', 'quit']);
});

describe('a refused gate', () => {
  test.each([true, false])('tells the operator, then ends, and nobody sees a window (long: %s)', async (isLong) => {
    const { calls, started, log, becomeReady, emit } = setUp({ verdict: refused, isLong });
    becomeReady();
    expect(await started).toBe(false);
    // A long gate refuses before the wait for readiness and the window, a short one after both;
    // without those entries the two runs leave the same list.
    expect(calls.filter((call) => !/wait|window/.test(call))).toEqual([
      'lock',
      'own',
      'gate',
      'abort screen 2 true',
      'end',
    ]);
    // After a short gate a window exists, yet nothing may show it: bringForward returns early as
    // long as no gate has passed.
    emit('second-instance', ['player']);
    expect(calls).not.toContain('show');
    expect(log.lines).toEqual([
      { level: 'error', name: 'db.migration.aborted', payload: { aborted: false, reason: 'no room' } },
    ]);
  });

  test('ends with a box when its screen fails', async () => {
    const showMigrationAbort = () => Promise.reject(new Error('no display'));
    const { calls, started, log } = setUp({ verdict: refused, showMigrationAbort, isLong: true });
    expect(await started).toBe(false);
    expect(calls.at(-1)).toBe('end with a box');
    expect(log.lines.at(-1)).toEqual({
      level: 'error',
      name: 'shell.migration-abort.failed',
      payload: { reason: 'no display' },
    });
  });
});

test('a second start brings the window forward and hands over its link', async () => {
  const { calls, started, becomeReady, emit, closeWindow } = setUp({ isMac: true });
  emit('second-instance', ['player', 'own://early']);
  // The gate hasn't passed yet, so the link is routed but no window comes forward.
  expect(calls.slice(3)).toEqual(['route own://early']);
  becomeReady();
  await started;

  // Emptied in place, since the fakes go on pushing into this very array.
  calls.length = 0;
  emit('second-instance', ['player', 'own://activate']);
  expect(calls).toEqual(['restore', 'show', 'focus', 'app to front', 'route own://activate']);

  calls.length = 0;
  closeWindow();
  // bootstrap adds this listener near its end, hence the await above. With the window gone, it
  // creates a new one on the finished build and builds nothing again.
  emit('activate');
  expect(calls).toEqual(['window']);
});
