import { chmodSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { findBrowser } from './program';
import { browserSwitches } from './switches';

const folder = mkdtempSync(join(tmpdir(), 'browsers-'));
afterAll(() => rmSync(folder, { recursive: true }));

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

test('disables what anybody wants disabled', () => {
  const facts = {
    profileFolder: '/p',
    startAddress: 'http://a/',
    host: 'a',
    port: 1,
    windowClass: 'A',
    scaleFactor: 1,
  };
  const extra = ['--disable-features=One', '--disable-gpu', '--disable-features=Two,Three'];
  const switches = browserSwitches({ ...facts, headlessScreens: null, isRoot: false, extra });
  expect(switches.at(-2)).toBe('--disable-features=Translate,One,Two,Three');
  expect(switches).toContain('--disable-gpu');
  expect(switches).not.toContain('--no-sandbox');
});
