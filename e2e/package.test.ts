/*
 * Packs the program once with the packaging script, unpacks the archive in another folder, and
 * checks what the script left on disk and whether the unpacked program starts. Both tests use the
 * one temporary folder that beforeAll fills. The first expects its exact listing, so it has to run
 * before the second, which adds a home folder there.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { PROFILE_SETTINGS_FILENAME } from '../src/shared/profile-names';
import { launchApplication } from './support/application/launch-application';

const files = mkdtempSync(join(tmpdir(), 'package-'));
const programs = join(files, 'My programs');

beforeAll(() => {
  // Plays the part of a clone: it has the name of the folder inside the archive, and the listing
  // below expects it to survive the packing.
  mkdirSync(join(files, 'lumaret-player'));
  const options = ['--version', '7.0.0', '--to', files, '--key', join(files, 'key.pem')];
  execFileSync(process.execPath, ['scripts/package.mjs', ...options]);
  mkdirSync(programs);
  // Unpacked one level down, because the folder above already holds a lumaret-player.
  execFileSync('tar', ['-xf', join(files, `lumaret-player-7.0.0-linux-${process.arch}.tar.gz`)], { cwd: programs });
});
afterAll(() => rmSync(files, { recursive: true, force: true }));

test('packing leaves nothing behind, and a clone of the same name where it is', () => {
  expect(readdirSync(files).sort()).toEqual([
    'My programs',
    'key.pem',
    'latest-linux.json',
    'lumaret-player',
    `lumaret-player-7.0.0-linux-${process.arch}.tar.gz`,
  ]);
});

test('an unpacked archive runs by itself, and finds the profile of the release before it', async () => {
  const profile = join(files, 'home');
  mkdirSync(join(profile, 'Tesk Player'), { recursive: true });
  writeFileSync(join(profile, 'Tesk Player', PROFILE_SETTINGS_FILENAME), '{}');

  const application = await launchApplication({ program: join(programs, 'lumaret-player/lumaret-player'), profile });
  // Registered before the first expectation, so that a failing one still stops the program.
  onTestFinished(application.stop);
  const page = await application.page('index.html');
  expect(await page.evaluate(() => window.corvaneAPI.app.isPackaged())).toBe(true);
  expect(await page.getByRole('button', { name: 'Sign in', exact: true }).isVisible()).toBe(true);
  expect(existsSync(join(profile, 'Lumaret Player/profile-moved.json'))).toBe(true);
  // Nothing of it comes from where it was built.
  expect(readFileSync(`/proc/${application.process.pid}/maps`, 'utf8')).not.toContain(resolve('.'));
});
