// What the project needs of the machine: Debian's packages by the program that they bring; of several programs one is enough.
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

export const browser = {
  // Debian only recommends the sandbox. Where the kernel offers none, the browser refuses to start without it.
  'chromium chromium-browser google-chrome-stable google-chrome': 'chromium chromium-sandbox',
};

export const toRun = { zenity: 'zenity', 'xdg-open': 'xdg-utils', pactl: 'pulseaudio-utils' };

/** What the stand-in of the online service makes its songs and films with. */
export const toServe = { fluidsynth: 'fluidsynth fluid-soundfont-gm', ffmpeg: 'ffmpeg' };

export const toTest = {
  ...toServe,
  Xorg: 'xserver-xorg-core xserver-xorg-video-dummy',
  xdpyinfo: 'x11-utils',
  xrandr: 'x11-xserver-utils',
  openbox: 'openbox',
  pulseaudio: 'pulseaudio',
  'dbus-run-session': 'dbus',
  xdotool: 'xdotool',
  import: 'imagemagick',
  sox: 'sox',
  'fc-list': 'fontconfig fonts-dejavu-core',
};

export const toCompile = { python3: 'python3', make: 'make', 'g++': 'g++' };

/** The Debian packages to install where `has` answers which programs are there. */
export const missingPackages = (needs, has) =>
  Object.entries(needs)
    .filter(([programs]) => !programs.split(' ').some(has))
    .flatMap(([, packages]) => packages.split(' '));

/** Where this Node was installed with the headers that packages are compiled with; null where they have to be fetched. */
export function folderOfHeaders(program, version) {
  const folder = dirname(dirname(program));
  try {
    const header = readFileSync(join(folder, 'include/node/node_version.h'), 'utf8');
    const numbers = header.matchAll(/^#define NODE_(?:MAJOR|MINOR|PATCH)_VERSION (\d+)/gm);
    // Another Node's may lie there too.
    return `v${[...numbers].map(([, number]) => number).join('.')}` === version ? folder : null;
  } catch {
    return null;
  }
}

/**
 * Makes npm's packages ready to run. One that has no ready build for this machine is compiled, and a machine may lack the
 * compiler: it is installed then, and all is tried again. Answers whether that went well.
 */
export async function makeReady({ attempt, lacksCompiler, installCompiler, tell }) {
  const first = await attempt();
  if (first.succeeded) return true;
  // Only the compiler's own helper speaks of itself.
  if (!lacksCompiler() || !/\bgyp\b/.test(first.errors)) {
    tell(first.errors);
    return false;
  }
  installCompiler();
  const second = await attempt();
  if (!second.succeeded) tell(second.errors);
  return second.succeeded;
}
