/*
 * Checks which path `refuseUnusableProfile` names when it refuses a profile. The folders are real
 * ones in a temporary place, but `obstacle` and `user` are passed in, so no test needs root or a
 * disk that can't be written. The rows of the table share one tree, which no test changes.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { refuseUnusableProfile } from './unusable-profile';

let home: string;
beforeAll(() => {
  home = mkdtempSync(join(tmpdir(), 'home-'));
  for (const folder of ['profile/browser', 'profile/lost+found']) mkdirSync(join(home, folder), { recursive: true });
  writeFileSync(join(home, 'profile/settings.json'), '');
});
afterAll(() => rmSync(home, { recursive: true }));

// For `new/profile`, neither folder exists, so the search climbs to `home`, which is what `.`
// joins to.
test.each([
  ['the profile folder itself', 'profile', ['profile'], 'profile'],
  ['a file that root has left there', 'profile', ['profile/settings.json'], 'profile/settings.json'],
  ["the browser's folder", 'profile', ['profile/browser'], 'profile/browser'],
  ['the folder that it would be made in', 'new/profile', ['.'], '.'],
  ["nothing but a drive's own folder", 'profile', ['profile/lost+found'], null],
])('names %s as another user’s', (_, profile, closed, foreign) => {
  const closedPaths = closed.map((path) => join(home, path));
  const obstacle = (path: string) => (closedPaths.includes(path) ? 'EACCES' : null);
  // This process owns all that it made, so any other id makes the whole tree foreign; `refuse()`
  // without one falls back to the real id.
  const somebodyElse = (process.getuid?.() ?? 0) + 1;
  const refuse = (user?: number) => () =>
    refuseUnusableProfile(join(home, profile), { obstacle, ...(user === undefined ? {} : { user }) });
  if (foreign === null) expect(refuse(somebodyElse)).not.toThrow();
  else expect(refuse(somebodyElse)).toThrow(`${join(home, foreign)} belongs to another user`);
  expect(refuse()).not.toThrow();
});

test('names a disk that nobody may write, whose ever it is', () => {
  const refuse = () => refuseUnusableProfile(join(home, 'new/profile'), { obstacle: () => 'EROFS' });
  expect(refuse).toThrow(`${home} is on a disk that can't be written`);
});
