/*
 * Tests three steps that come before a browser runs: finding its program, waiting for an earlier
 * one to leave the profile, and putting its switches together. The first two work on real files in
 * one temporary folder, and the second on real processes too, which it looks up in `/proc` and
 * which therefore need Linux. The switches are compared as plain lists.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { prepareProfile } from './profile';
import { findBrowser } from './program';
import { browserSwitches } from './switches';

const folder = mkdtempSync(join(tmpdir(), 'browsers-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Makes a file that counts as a program: `writeFileSync` alone would leave it without the right to
 * be executed.
 */
function program(...path: string[]): string {
  const file = join(folder, ...path);
  mkdirSync(join(file, '..'), { recursive: true });
  writeFileSync(file, '');
  chmodSync(file, 0o755);
  return file;
}

test('finds the browser itself behind what is on the search path', () => {
  const real = program('debian/lib/chromium/chromium');
  program('debian/bin/chromium');
  const chrome = program('opt/chrome/chrome');
  // The link leads to `opt/chrome/google-chrome`, while the test expects the file `chrome` beside
  // that.
  symlinkSync(program('opt/chrome/google-chrome'), join(folder, 'google-chrome'));
  const plain = program('plain/chromium');
  const find = (...folders: string[]) =>
    findBrowser({ searchPath: folders.map((one) => join(folder, one)).join(delimiter) });

  expect(find('nothing', 'debian/bin')).toBe(real);
  expect(find('')).toBe(chrome);
  expect(find('plain')).toBe(plain);
  expect(findBrowser({ setting: plain, searchPath: '' })).toBe(plain);
  expect(() => find('nothing')).toThrow('sudo apt-get install chromium');
  expect(() => findBrowser({ setting: folder, searchPath: '' })).toThrow('not a program');
});

test("waits for the profile's own browser to end, and for nobody else's", async () => {
  const browser = join(folder, 'running/chromium');
  mkdirSync(join(folder, 'running'));
  // A copy of the shell under this name makes `/proc/<pid>/exe` point to a `chromium` in the
  // test's own folder.
  copyFileSync('/bin/sh', browser);
  const lockedBy = async (profile: string, ...switches: string[]) => {
    // The shell takes what follows its script as mere parameters, so the switches show in its
    // command line and do nothing. `read` holds it until its input ends.
    const child = spawn(browser, ['-c', 'echo; read line; exit', ...switches], { detached: true });
    // The line from `echo` proves that the shell has replaced the forked process, so its `/proc`
    // entries are the final ones.
    await once(child.stdout, 'data');
    mkdirSync(profile);
    symlinkSync(`computer-${child.pid}`, join(profile, 'SingletonLock'));
    return child;
  };
  const stale = join(folder, 'one');
  // All of this is one argument, so the folder it names goes on after `one` and is another than
  // `stale`.
  const stranger = await lockedBy(stale, `--first --user-data-dir=${stale} and more --last`);
  await prepareProfile(stale);
  expect(stranger.exitCode).toBeNull();
  stranger.stdin.end();

  const started = join(folder, 'just started');
  const written = join(folder, 'with its line written anew');
  // The first process has each switch as an argument of its own, the second has its whole line in
  // one. Both folders have spaces in their names.
  for (const [used, ...switches] of [
    [started, '--first', `--user-data-dir=${started}`],
    [written, `--first --user-data-dir=${written} --last`],
  ] as const) {
    const ending = await lockedBy(used, ...switches);
    setTimeout(() => ending.stdin.end(), 100);
    await prepareProfile(used);
    expect(existsSync(`/proc/${ending.pid}/exe`)).toBe(false);
  }

  // Nobody ends this one's input, so it would wait in `read` for good unless `prepareProfile` saw
  // to its end.
  const hung = join(folder, 'hung');
  const hanging = await lockedBy(hung, `--user-data-dir=${hung}`);
  await prepareProfile(hung);
  expect(existsSync(`/proc/${hanging.pid}/exe`)).toBe(false);
});

test('puts the features that anybody names together, and brings no warning bar for anybody', () => {
  const facts = {
    profileFolder: '/p',
    startAddress: 'http://a/',
    host: 'a',
    port: 1,
    windowClass: 'A',
    scaleFactor: 1,
    headlessScreens: null,
  };
  const extra = ['--disable-features=One', '--disable-gpu', '--enable-features=New', '--disable-features=Two,Three'];
  const switches = browserSwitches({ ...facts, isRoot: false, extra });
  // The filter catches both `--enable-features` and `--disable-features`, so exactly one of each
  // may be left, with the names from `extra` last and in their order.
  expect(switches.filter((one) => one.includes('able-features'))).toEqual([
    expect.stringMatching(/^--disable-features=Translate,.*,One,Two,Three$/),
    expect.stringMatching(/^--enable-features=NetworkServiceInProcess2,.*,New$/),
  ]);
  expect(switches).toEqual(
    expect.arrayContaining(['--disable-gpu', '--test-type', '--disable-gpu-process-crash-limit']),
  );
  expect(switches).not.toContain('--no-sandbox');
  expect(browserSwitches({ ...facts, isRoot: true, extra })).toContain('--no-sandbox');
});
