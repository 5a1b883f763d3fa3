// What the project needs from the machine: its packages, the browser that shows its windows, the tools of its tests.
import { spawn, spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { browser, folderOfHeaders, makeReady, missingPackages, toCompile, toRun, toServe, toTest } from './needs.mjs';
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

/** Answers at its end, so that others go on meanwhile. */
function npm(...args) {
  const headers = folderOfHeaders(process.execPath, process.version);
  const env = { ...(headers && { npm_config_nodedir: headers }), ...process.env };
  const child = spawn('npm', args, { cwd: root, env, stdio: ['ignore', 'inherit', 'pipe'] });
  let errors = '';
  child.stderr.setEncoding('utf8').on('data', (text) => {
    errors += text;
  });
  return new Promise((resolve) => {
    child.on('error', (error) => resolve({ succeeded: false, errors: error.message }));
    child.on('close', (code) => resolve({ succeeded: code === 0, errors }));
  });
}

const unpackPackages = () =>
  step('packages', { reads: ['package-lock.json'], makes: ['node_modules'] }, async () => {
    const { succeeded, errors } = await npm('ci', '--ignore-scripts', '--no-audit', '--no-fund');
    if (succeeded) return;
    console.error(errors);
    process.exit(1);
  });

const database = 'better-sqlite3';

/** All that builds go without it: where there is none ready for this machine, it is compiled, which takes a minute. */
export const ensureDatabase = () =>
  step(
    'database',
    { reads: ['package-lock.json'], makes: [`node_modules/${database}/build/Release/better_sqlite3.node`] },
    async () => {
      const ready = await makeReady({
        attempt: () => npm('rebuild', database),
        lacksCompiler: () => missingPackages(toCompile, isOnPath).length > 0,
        installCompiler: () => ensurePrograms(toCompile),
        tell: console.error,
      });
      if (!ready) process.exit(1);
    },
  );

export async function ensurePackages() {
  await unpackPackages();
  await ensureDatabase();
}

const needsToRun = { ...(process.env.DESKTOP_BROWSER ? {} : browser), ...toRun };

/** What the application is built and shown with; it runs with the database. */
export async function ensureApplication({ withService = false } = {}) {
  await unpackPackages();
  ensurePrograms({ ...needsToRun, ...(withService ? toServe : {}) });
}

export async function ensureTests() {
  await ensurePackages();
  ensurePrograms({ ...needsToRun, ...toTest });
}
