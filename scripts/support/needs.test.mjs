import { expect, test } from 'vitest';
import { browser, installPackages, missingPackages, toRun } from './needs.mjs';

test.each([
  ['a bare machine', [], ['chromium', 'chromium-sandbox', 'zenity', 'xdg-utils', 'pulseaudio-utils']],
  ['one with another browser', ['google-chrome', 'xdg-open'], ['zenity', 'pulseaudio-utils']],
])('%s lacks what brings the missing programs', (_, programs, packages) => {
  expect(missingPackages({ ...browser, ...toRun }, (program) => programs.includes(program))).toEqual(packages);
});

const done = { succeeded: true, errors: '' };
const noBuild = { succeeded: false, errors: 'npm error gyp ERR! find Python' };
const noNetwork = { succeeded: false, errors: 'npm error network' };

test.each([
  ['nothing is missing', [done], false, ['install']],
  ['only the compiler is missing', [noBuild, done], true, ['install', 'install compiler', 'install']],
  ['the compiler itself fails', [noBuild], false, ['install', `tell ${noBuild.errors}`]],
  ['something else fails', [noNetwork], true, ['install', `tell ${noNetwork.errors}`]],
  ['it fails again', [noBuild, noNetwork], true, ['install', 'install compiler', 'install', 'tell npm error network']],
])('when %s, packages are installed or the reason is told', (_, outcomes, lacksCompiler, expected) => {
  const steps = [];
  const succeeded = installPackages({
    install: () => {
      steps.push('install');
      return outcomes[steps.filter((step) => step === 'install').length - 1];
    },
    lacksCompiler: () => lacksCompiler,
    installCompiler: () => steps.push('install compiler'),
    tell: (errors) => steps.push(`tell ${errors}`),
  });
  expect(steps).toEqual(expected);
  expect(succeeded).toBe(outcomes.at(-1) === done);
});
