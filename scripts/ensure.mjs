// What the project needs from the machine: its packages, the browser that shows its windows, the tools of its tests.
import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { run, step } from './steps.mjs';

/** Debian's packages by the program that they bring; of several programs one is enough. */
const toRun = {
  ...(process.env.DESKTOP_BROWSER
    ? {}
    : { 'chromium chromium-browser google-chrome-stable google-chrome': 'chromium' }),
  zenity: 'zenity',
  'xdg-open': 'xdg-utils',
};
/**
 * A value may name several packages, and all of them are installed: without `Xorg`, both the
 * server and its dummy driver come.
 */
const toTest = {
  Xorg: 'xserver-xorg-core xserver-xorg-video-dummy',
  xdpyinfo: 'x11-utils',
  xrandr: 'x11-xserver-utils',
  openbox: 'openbox',
  pulseaudio: 'pulseaudio',
  parec: 'pulseaudio-utils',
  'dbus-run-session': 'dbus',
  xdotool: 'xdotool',
  import: 'imagemagick',
  sox: 'sox',
  ffmpeg: 'ffmpeg',
  'fc-list': 'fontconfig fonts-dejavu-core',
};

/**
 * `accessSync` answers by throwing, so a file that is absent or may not be executed counts as not
 * found in that folder, and the search goes on to the next.
 */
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

function ensurePrograms(packagesByProgram) {
  // A key is missing only if none of its programs is found: with `google-chrome` alone on the
  // path, chromium isn't asked for.
  const missing = Object.entries(packagesByProgram)
    .filter(([programs]) => !programs.split(' ').some(isOnPath))
    .flatMap(([, packages]) => packages.split(' '));
  if (missing.length === 0) return;
  const install = `apt-get install -y --no-install-recommends ${missing.join(' ')}`;
  // Where `getuid` doesn't exist the comparison is with undefined, so that case also prints the
  // command and ends.
  if (process.getuid?.() !== 0 || !isOnPath('apt-get')) {
    console.error(`Missing programs. Install them with: sudo ${install}`);
    process.exit(1);
  }
  const environment = {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    stdio: ['ignore', 'ignore', 'inherit'],
  };
  spawnSync('apt-get', ['update'], environment);
  // Cut from the same text that is printed above, so both name the same packages; `slice(1)` drops
  // `apt-get` itself.
  run('apt-get', install.split(' ').slice(1), environment);
}

const ensurePackages = () =>
  step('packages', { reads: ['package-lock.json'], makes: ['node_modules'] }, () => {
    // `npm ci` removes `node_modules` and installs exactly what the lock file says.
    run('npm', ['ci', '--no-audit', '--no-fund']);
  });

export async function ensureApplication() {
  await ensurePackages();
  ensurePrograms(toRun);
}

export async function ensureTests() {
  await ensurePackages();
  // One merged call, so that all missing packages are named or installed together.
  ensurePrograms({ ...toRun, ...toTest });
}
