// What the project needs from the machine: its packages, the browser that shows its windows, the tools of its tests.
import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { browser, installPackages, missingPackages, toCompile, toRun, toServe, toTest } from './needs.mjs';
import { root, run, step } from './steps.mjs';

function isOnPath(program) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, program), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

function ensurePrograms(needs) {
  const missing = missingPackages(needs, isOnPath);
  if (missing.length === 0) return;
  const install = `apt-get install -y --no-install-recommends ${missing.join(' ')}`;
  if (process.getuid?.() !== 0 || !isOnPath('apt-get')) {
    console.error(`Missing programs. Install them with: sudo ${install}`);
    process.exit(1);
  }
  const environment = {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    stdio: ['ignore', 'ignore', 'inherit'],
  };
  spawnSync('apt-get', ['update'], environment);
  run('apt-get', install.split(' ').slice(1), environment);
}

export const ensurePackages = () =>
  step('packages', { reads: ['package-lock.json'], makes: ['node_modules'] }, () => {
    const installed = installPackages({
      install() {
        const { status, stderr, error } = spawnSync('npm', ['ci', '--no-audit', '--no-fund'], {
          cwd: root,
          stdio: ['ignore', 'inherit', 'pipe'],
          encoding: 'utf8',
          maxBuffer: 1e9,
        });
        return { succeeded: status === 0, errors: error?.message ?? stderr };
      },
      lacksCompiler: () => missingPackages(toCompile, isOnPath).length > 0,
      installCompiler: () => ensurePrograms(toCompile),
      tell: console.error,
    });
    if (!installed) process.exit(1);
  });

const needsToRun = { ...(process.env.DESKTOP_BROWSER ? {} : browser), ...toRun };

export async function ensureApplication({ withService = false } = {}) {
  await ensurePackages();
  ensurePrograms({ ...needsToRun, ...(withService ? toServe : {}) });
}

export async function ensureTests() {
  await ensurePackages();
  ensurePrograms({ ...needsToRun, ...toTest });
}
