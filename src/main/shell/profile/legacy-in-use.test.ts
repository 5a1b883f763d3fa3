/*
 * Checks how lsof's exit status and output decide whether the folder is in use. The fake runner
 * records its calls, which shows that other platforms ask nobody; process 7 is the caller itself
 * and doesn't count.
 */
import { expect, it } from 'vitest';
import { createLegacyInUseProbe } from './legacy-in-use';

it.each([
  ['linux', 0, '12\n', false],
  ['darwin', 0, '12\n7\n', true],
  ['darwin', 0, '7\n', false],
  ['darwin', 1, '', false],
  ['darwin', 1, '12', true],
  ['darwin', 2, '', true],
  ['darwin', null, '', true],
])('on %s, lsof ending with %s and "%s" means in use: %s', (platform, status, stdout, inUse) => {
  const asked: unknown[] = [];
  const run = (...call: unknown[]) => {
    asked.push(call);
    return { status, stdout };
  };
  const isInUse = createLegacyInUseProbe({ platform, heldFile: 'old.db', ownPid: 7, run });
  expect(isInUse('/data/Old')).toBe(inUse);
  expect(asked).toEqual(platform === 'darwin' ? [['/usr/sbin/lsof', ['-t', '--', '/data/Old/old.db']]] : []);
});
