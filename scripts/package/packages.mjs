import { cpSync, existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, dirname, extname, join } from 'node:path';
import { root } from '../support/steps.mjs';
import { manifest } from './manifest.mjs';

const modules = join(root, 'node_modules');
const manifestOf = (name) => JSON.parse(readFileSync(join(modules, name, 'package.json'), 'utf8'));

/** Builds native modules as they are installed, and nothing after that. */
const INSTALLERS = ['prebuild-install'];
const RUNS = ['.js', '.cjs', '.mjs', '.json', '.node'];
const BUILD_REMAINS = ['deps', 'src', 'obj', 'obj.target', '.deps', 'test', 'examples', 'test_extension.node'];

/** The packages that built scripts load by name, with those that they need themselves. */
export function loadedPackages(folder) {
  const code = readdirSync(folder)
    .filter((file) => file.endsWith('.cjs'))
    .map((file) => readFileSync(join(folder, file), 'utf8'))
    .join('\n');
  const isNamed = (name) => ['"', "'", '`'].some((quote) => code.includes(`(${quote}${name}${quote})`));
  const found = new Set();
  function add(name) {
    if (found.has(name) || INSTALLERS.includes(name) || !existsSync(join(modules, name))) return;
    found.add(name);
    const { dependencies, optionalDependencies } = manifestOf(name);
    Object.keys({ ...dependencies, ...optionalDependencies }).forEach(add);
  }
  Object.keys(manifest.dependencies).filter(isNamed).forEach(add);
  return [...found].sort();
}

/** Copies what a package runs with, and leaves what it was built from. */
export function copyPackage(name, into) {
  cpSync(join(modules, name), join(into, name), {
    recursive: true,
    filter: (path) =>
      !BUILD_REMAINS.includes(basename(path)) && (statSync(path).isDirectory() || RUNS.includes(extname(path))),
  });
}

/** The licences of all that the application is built with: most ask to come along. */
export function licences() {
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));
  const names = Object.entries(packages).flatMap(([path, { dev }]) =>
    path && !dev ? [path.slice('node_modules/'.length)] : [],
  );
  return [...nodesOwn(), ...names.flatMap(licenceOf)].join('\n\n');
}

/** Beside the program in an archive from nodejs.org, and where Debian's packages put it. */
function nodesOwn() {
  const places = [join(dirname(process.execPath), '../LICENSE'), '/usr/share/doc/nodejs/LICENSE'];
  const found = places.find((path) => existsSync(path));
  return found ? [`Node.js\n\n${readFileSync(found, 'utf8').trim()}`] : [];
}

function licenceOf(name) {
  const folder = join(modules, name);
  if (!existsSync(folder)) return [];
  const files = readdirSync(folder).filter((file) => /^(licen[cs]e|copying|notice)/i.test(file));
  const texts = files.map((file) => readFileSync(join(folder, file), 'utf8').trim());
  return [[`${name}: ${manifestOf(name).license}`, ...texts].join('\n\n')];
}
