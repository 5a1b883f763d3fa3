/*
 * Checks which launches count as the Windows installer's and what they do before quitting. The
 * table gives handleSquirrelHook a platform and a command line. A list as the expected value holds
 * the arguments for Update.exe, 'quits' means an end without running it, and 'boots' an ordinary
 * launch.
 */
import { expect, test } from 'vitest';
import { handleSquirrelHook, isSquirrelHookLaunch } from './squirrel-hooks';

const exe = 'C:\\Users\\op\\AppData\\Local\\player\\app-3.0.0\\player.exe';

test.each([
  ['win32', [exe, '--squirrel-install'], ['--createShortcut=player.exe']],
  ['win32', [exe, '--squirrel-updated', '3.0.0'], ['--createShortcut=player.exe']],
  ['win32', [exe, '--squirrel-uninstall'], ['--removeShortcut=player.exe']],
  ['win32', [exe, '--squirrel-obsolete'], 'quits'],
  ['win32', [exe, '--squirrel-obsolete', '--squirrel-install'], 'quits'],
  ['win32', [exe, '--squirrel-firstrun'], 'boots'],
  ['win32', ['--squirrel-install'], 'boots'],
  ['darwin', [exe, '--squirrel-install'], 'boots'],
  ['linux', [exe], 'boots'],
])('on %s, %j', (platform, argv, expected) => {
  const runs: unknown[] = [];
  let quits = 0;
  const handled = handleSquirrelHook({
    platform,
    argv,
    execPath: exe,
    runDetached(command, args, done) {
      runs.push([command, ...args]);
      // No quit may come before the updater is done. The callback then comes twice, and the count
      // of 1 below shows that the process quits once.
      expect(quits).toBe(0);
      done();
      done();
    },
    quit: () => {
      quits += 1;
    },
  });
  expect({ handled, quits }).toEqual(expected === 'boots' ? { handled: false, quits: 0 } : { handled: true, quits: 1 });
  expect(runs).toEqual(
    Array.isArray(expected) ? [['C:\\Users\\op\\AppData\\Local\\player\\Update.exe', ...expected]] : [],
  );
});

test('a lifecycle switch counts on every platform, but not in the place of the executable', () => {
  expect(isSquirrelHookLaunch(['player', 'x', '--squirrel-obsolete'])).toBe(true);
  // The hook stands in the executable's place, which the search skips, and the other switch is no
  // hook.
  expect(isSquirrelHookLaunch(['--squirrel-obsolete', '--squirrel-firstrun'])).toBe(false);
});
