import { execFileSync } from 'node:child_process';
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openInstallation } from './installation';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'installation-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** As an archive holds it, and as it lies on the disk once that is unpacked. */
function layOut(top: string, version: string): void {
  mkdirSync(join(top, version), { recursive: true });
  const description = { version, start: 'player', icon: 'icon.png', updateKey: 'KEY' };
  writeFileSync(join(top, version, 'installation.json'), JSON.stringify(description));
  symlinkSync(version, join(top, 'current'));
}

function packed(version: string): string {
  const source = mkdtempSync(join(folder, 'source-'));
  layOut(join(source, 'player'), version);
  const archive = join(folder, `${version}.tar.gz`);
  execFileSync('tar', ['-czf', archive, '-C', source, 'player']);
  return archive;
}

function installed() {
  const top = join(folder, 'installed');
  layOut(top, '1.0.0');
  const open = (version: string) => {
    const found = openInstallation(join(top, version), process.env);
    if (!found) throw new Error(`There is no ${version}`);
    return found;
  };
  const add = (to: ReturnType<typeof open>, version: string) =>
    to.add(version, async (path) => copyFileSync(packed(version), path));
  return {
    top,
    open,
    add,
    running: () => JSON.parse(readFileSync(join(top, 'current/installation.json'), 'utf8')).version,
  };
}

test('an update lies beside the running version until it is the current one, and the oldest goes', async () => {
  const { top, open, add, running } = installed();
  const first = open('1.0.0');
  expect(first).toMatchObject({ version: '1.0.0', updateKey: 'KEY', program: join(top, 'player') });

  mkdirSync(join(top, 'sermons'));
  await add(first, '1.1.0');
  expect([running(), first.has('1.1.0')]).toEqual(['1.0.0', true]);
  first.switchTo('1.1.0');
  expect(running()).toBe('1.1.0');

  await add(open('1.1.0'), '1.2.0');
  expect(readdirSync(top).sort()).toEqual(['1.1.0', '1.2.0', 'current', 'sermons']);
});

test.each([
  ['a download that fails', async () => Promise.reject(new Error('no network')), 'no network'],
  ['a file that is no archive', async (path: string) => writeFileSync(path, 'nothing'), 'could not be unpacked'],
])('%s leaves nothing behind', async (_, fetch, reason) => {
  const { top, open } = installed();
  await expect(open('1.0.0').add('1.1.0', fetch)).rejects.toThrow(reason);
  expect(readdirSync(top).sort()).toEqual(['1.0.0', 'current']);
});

test('the version before this one stays while no other can be fetched', async () => {
  const { top, open, add } = installed();
  await add(open('1.0.0'), '1.1.0');
  open('1.0.0').switchTo('1.1.0');
  await expect(open('1.1.0').add('1.2.0', () => Promise.reject(new Error('no network')))).rejects.toThrow();
  expect(readdirSync(top).sort()).toEqual(['1.0.0', '1.1.0', 'current']);
});

test('a full disk is told of in one sentence, however many files it fails', async () => {
  const { top, add } = installed();
  const failing = ['node: Wrote only 6 of 10 bytes', ...['a', 'b'].map((file) => `${file}: No space left on device`)];
  writeFileSync(join(folder, 'tar'), `#!/bin/sh\necho '${failing.join('\n')}' >&2; exit 2`, { mode: 0o755 });
  const full = openInstallation(join(top, '1.0.0'), { ...process.env, PATH: `${folder}:${process.env.PATH}` });
  if (!full) throw new Error('There is no 1.0.0');
  await expect(add(full, '1.1.0')).rejects.toThrow(/^The update could not be unpacked: No space left on device$/);
});

test('a folder that belongs to somebody else refuses before anything is downloaded', async () => {
  const { top, open } = installed();
  const installation = open('1.0.0');
  rmSync(top, { recursive: true });
  await expect(installation.add('1.1.0', async () => expect.fail())).rejects.toThrow("can't be changed (ENOENT)");
});

test('a run from source files is no installation', () => {
  expect(openInstallation(folder, process.env)).toBeNull();
});
