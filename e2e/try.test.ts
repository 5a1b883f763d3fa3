/*
 * Runs the script `try.mjs` as a person would from a command line, and checks what it prints, how
 * it exits and what it leaves on the disk. One group of cases gives it names that it must refuse.
 * The last test lets it play two files made for the purpose and then interrupts it.
 */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { makeRoadMedia } from './support/content/road-media';

const script = fileURLToPath(new URL('../scripts/try.mjs', import.meta.url));

function makeFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'try-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

// The names are resolved from the folder that the tests run in, which has to hold `e2e` and
// `README.md`, but no `film.mp4`.
test.each([
  ['nothing', [], 'Name the files to play: npm run try -- FILE…'],
  ['a folder', ['e2e'], 'e2e is a folder: name the files in it.'],
  ['a file that is not there', ['film.mp4'], 'There is no file film.mp4.'],
  ['a text', ['README.md'], 'README.md is no picture, sound or video that the application plays.'],
])('refuses %s in one sentence', (_, names, sentence) => {
  const { status, stderr } = spawnSync(process.execPath, [script, ...names], { encoding: 'utf8' });
  expect([status, stderr.trim()]).toEqual([1, sentence]);
});

// The script gets a temporary folder of its own through `TMPDIR`, so profiles of other runs aren't
// counted.
test('plays the files that it is given, and leaves nothing behind', async () => {
  const [media, temporary] = [makeFolder(), makeFolder()];
  const names = ['picture.png', 'film.mp4'];
  for (const name of names) await makeRoadMedia(join(media, name), { colours: ['red'], hertz: 440 });
  const trial = spawn(process.execPath, [script, '--headless', ...names.map((name) => join(media, name))], {
    env: { ...process.env, TMPDIR: temporary },
  });
  // For a test that fails halfway; once the script has ended, this does nothing.
  onTestFinished(() => void trial.kill());
  for await (const text of trial.stdout) if (String(text).includes('Playing picture.png, film.mp4')) break;
  const profiles = () => readdirSync(temporary).filter((name) => name.startsWith('application-'));
  expect(profiles()).toHaveLength(1);
  trial.kill('SIGINT');
  // Code 0 and no signal: the script caught the interrupt and ended by itself, instead of being
  // ended by it.
  expect(await once(trial, 'exit')).toEqual([0, null]);
  expect(profiles()).toEqual([]);
});
