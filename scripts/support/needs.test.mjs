/*
 * Checks how missing programs become Debian packages, when Node's own headers count as usable, and
 * in which order packages are made ready. Nothing is installed here. The first two parts call the
 * functions with a made-up list of programs and a temporary folder, and makeReady gets fake
 * callbacks that write each call into one list, so the order of steps can be compared as well as
 * the answer.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { browser, folderOfHeaders, makeReady, missingPackages, toRun } from './needs.mjs';

test.each([
  ['a bare machine', [], ['chromium', 'chromium-sandbox', 'zenity', 'xdg-utils', 'pulseaudio-utils']],
  ['one with another browser', ['google-chrome', 'xdg-open'], ['zenity', 'pulseaudio-utils']],
])('%s lacks what brings the missing programs', (_, programs, packages) => {
  // A key may name several programs, and one of them is enough: google-chrome alone drops both
  // chromium and chromium-sandbox, and xdg-open drops xdg-utils.
  expect(missingPackages({ ...browser, ...toRun }, (program) => programs.includes(program))).toEqual(packages);
});

test("compiles with the headers beside Node, unless they are another one's", () => {
  const folder = mkdtempSync(join(tmpdir(), 'node-'));
  const node = join(folder, 'bin/node');
  // Without a header file the read throws, which is answered with null.
  expect(folderOfHeaders(node, 'v20.1.2')).toBeNull();
  const lines = ['MAJOR_VERSION 20', 'MINOR_VERSION 1', 'PATCH_VERSION 2'].map((line) => `#define NODE_${line}\n`);
  mkdirSync(join(folder, 'include/node'), { recursive: true });
  writeFileSync(join(folder, 'include/node/node_version.h'), lines.join(''));
  expect(folderOfHeaders(node, 'v20.1.2')).toBe(folder);
  // The header spells v20.1.2, so a Node that differs only in its patch number is refused.
  expect(folderOfHeaders(node, 'v20.1.3')).toBeNull();
  rmSync(folder, { recursive: true });
});

const done = { succeeded: true, errors: '' };
const noBuild = { succeeded: false, errors: 'npm error gyp ERR! find Python' };
const noNetwork = { succeeded: false, errors: 'npm error network' };

test.each([
  ['nothing is missing', [done], false, ['attempt']],
  ['only the compiler is missing', [noBuild, done], true, ['attempt', 'install compiler', 'attempt']],
  ['the compiler itself fails', [noBuild], false, ['attempt', `tell ${noBuild.errors}`]],
  ['something else fails', [noNetwork], true, ['attempt', `tell ${noNetwork.errors}`]],
  ['it fails again', [noBuild, noNetwork], true, ['attempt', 'install compiler', 'attempt', 'tell npm error network']],
])('when %s, packages are made ready or the reason is told', async (_, outcomes, lacksCompiler, expected) => {
  const steps = [];
  const succeeded = await makeReady({
    attempt: async () => {
      steps.push('attempt');
      // The step is pushed before it is counted, so the first attempt takes outcome 0 and the
      // second outcome 1.
      return outcomes[steps.filter((step) => step === 'attempt').length - 1];
    },
    lacksCompiler: () => lacksCompiler,
    installCompiler: () => steps.push('install compiler'),
    tell: (errors) => steps.push(`tell ${errors}`),
  });
  expect(steps).toEqual(expected);
  // Compared by identity: a row that should succeed has to end with the shared `done` object
  // itself.
  expect(succeeded).toBe(outcomes.at(-1) === done);
});
