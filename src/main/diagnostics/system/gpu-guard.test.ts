/*
 * Plays whole launches of the guard against a pretend computer and checks what it does to the
 * application and what it leaves on disk. The disk outlives a launch, while the guard, its log and
 * the `did` list are new each time, so the tests can tell what one launch passes on to the next.
 * `did` holds the calls to the application in order, with `begin` already run when a launch is
 * returned.
 */
import { expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createGpuGuard, type ProcessExit } from './gpu-guard';

/** Launches on one profile, one after the other. */
function computer(platform = 'win32') {
  const disk = new Map<string, string>();
  return {
    disk,
    stored: (name: string) => JSON.parse(disk.get(name) ?? 'null'),
    launch({ env = {}, argv = ['player.exe'], isOffForAll = false } = {}) {
      const did: unknown[] = [];
      const log = createRecordingLog();
      // Does nothing until `begin` registers its listener, which happens only on win32.
      let tellGone: (exit: ProcessExit) => void = () => undefined;
      const guard = createGpuGuard({
        platform,
        env,
        argv,
        appVersion: '3.0.0',
        files: { state: 'state', sentinel: 'sentinel' },
        disk: {
          readFile: (path) => disk.get(path) ?? null,
          writeFile: (path, text) => void disk.set(path, text),
          deleteFile: (path) => void disk.delete(path),
        },
        isOffForAll: () => isOffForAll,
        app: {
          disableHardwareAcceleration: () => did.push('off'),
          appendSwitch: (name) => did.push(name),
          relaunch: ({ args }) => did.push(args),
          quit: () => did.push('quit'),
          on(_, listener) {
            tellGone = listener;
          },
        },
        now: () => 0,
        log,
      });
      guard.begin();
      const loses = (reason: string) => tellGone({ type: 'GPU', reason, exitCode: 5 });
      return { guard, did, loses, lines: () => log.lines.map(({ name }) => name) };
    },
  };
}

const off = { CORVANE_DISABLE_HWACCEL: '1' };
const forced = { CORVANE_FORCE_HWACCEL: '1' };
const cacheSwitch = 'disable-gpu-shader-disk-cache';
const tripped = JSON.stringify({ hwAccelDisabled: true, reason: 'gpu-process-unstable' });

// Each row gives the platform, the environment, the stored state and the expected calls. With both
// switches set, turning off wins because it is asked first. The state "{" isn't valid JSON and
// counts as none.
test.each([
  ['darwin', off, null, ['off']],
  ['linux', {}, tripped, []],
  ['win32', { ...off, ...forced }, tripped, ['off']],
  ['win32', forced, tripped, [cacheSwitch]],
  ['win32', {}, tripped, ['off']],
  ['win32', {}, '{', [cacheSwitch]],
])('a launch on %s with %j and %s', (platform, env, state, expected) => {
  const { disk, launch } = computer(platform);
  if (state) disk.set('state', state);
  const { did, guard } = launch({ env });
  expect([did, guard.isAccelerationOff()]).toEqual([expected, expected.includes('off')]);
  // Compares the object itself: only the rows with `forced` alone delete the state. The row that
  // merges both switches has another object, and its state stays.
  expect(disk.has('state')).toBe(state !== null && env !== forced);
});

test('the brand can turn the card off for one launch', () => {
  const { disk, launch } = computer();
  expect(launch({ isOffForAll: true }).did).toEqual(['off']);
  expect(disk.size).toBe(0);
});

test('the third launch after two that never showed their window draws without the card, and so do all later ones', () => {
  const { disk, launch, stored } = computer();
  // An installer's launch shows no window, so it must leave no sentinel that the next launch would
  // count as a failure.
  launch({ argv: ['player.exe', '--squirrel-updated'] }).guard.armSentinel();
  expect(disk.size).toBe(0);
  // The first launch finds no sentinel and writes 0; the second finds the one left behind and
  // writes 1.
  for (const dirtyCount of [0, 1]) {
    const { guard, did } = launch();
    guard.armSentinel();
    expect([stored('sentinel').dirtyCount, did]).toEqual([dirtyCount, [cacheSwitch]]);
  }
  const third = launch();
  third.guard.armSentinel();
  third.guard.windowShown();
  // The card was still on in `begin`, hence the cache switch. `armSentinel` then counts 2 and
  // turns the card off within the same launch.
  expect(third.did).toEqual([cacheSwitch, 'off']);
  expect([disk.has('sentinel'), stored('state')]).toMatchObject([
    false,
    { reason: 'startup-crash-loop', details: { dirtyCount: 2 } },
  ]);
  const fourth = launch();
  expect(fourth.did).toEqual(['off']);
  // Deletes the stored state, so only the launch after this one uses the card again.
  fourth.guard.forgiveCrashLoop();
  expect(launch().did).toEqual([cacheSwitch]);
});

test('a driver that fails before the window is there starts the application again, once', () => {
  const { launch, stored } = computer();
  const first = launch({ argv: ['player.exe', 'link'] });
  // "killed" isn't among the reasons that count as a failure, so only the next call acts.
  first.loses('killed');
  first.loses('crashed');
  expect(first.did).toEqual([cacheSwitch, ['link', '--gpu-guard-relaunched'], 'quit']);
  expect(stored('state')).toMatchObject({ reason: 'gpu-process-gone-startup', details: { exitCode: 5 } });

  // A new computer with an empty disk, so the card is on and only the argument holds back a second
  // restart.
  const other = computer().launch({ argv: ['player.exe', '--gpu-guard-relaunched'] });
  other.loses('launch-failed');
  expect(other.did).toEqual([cacheSwitch, 'quit']);
});

test('under a window it takes three failures, and this run goes on', () => {
  const { disk, launch, stored } = computer();
  const { guard, did, loses, lines } = launch();
  guard.windowShown();
  loses('crashed');
  loses('abnormal-exit');
  expect(disk.has('state')).toBe(false);
  loses('crashed');
  // A fourth failure must neither trip the guard again nor change the stored count of 3.
  loses('crashed');
  expect(stored('state').details).toEqual({ crashesThisSession: 3 });
  expect(lines().filter((name) => name.endsWith('tripped'))).toHaveLength(1);
  expect(did).toEqual([cacheSwitch]);
  // Forgiving covers only the reason "startup-crash-loop"; this state has "gpu-process-unstable"
  // and stays.
  guard.forgiveCrashLoop();
  expect(disk.has('state')).toBe(true);
});
