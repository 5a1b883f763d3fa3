/*
 * Packs the built application, its packages, a copy of Node and a start script into one gzipped
 * tar archive. `packageApplication` lays everything out in a temporary folder under `to`, in a
 * subfolder named by the version, then runs tar on it and writes the signed description beside the
 * archive. The application must have been built and the key file must exist before the call.
 */
import { copyFileSync, cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { root, run } from '../support/steps.mjs';
import { manifest } from './manifest.mjs';
import { copyPackage, licences, loadedPackages } from './packages.mjs';
import { describeRelease, publicHalf } from './sign.mjs';

/**
 * `readlink -f` follows the links made below, so `here` is the version's own folder however the
 * script is started. `exec` puts Node in the shell's place, so signals and the exit code pass
 * straight through.
 */
const start = `#!/bin/sh
here=$(dirname "$(readlink -f "$0")")
exec "$here/node" "$here/dist/main/entry.cjs" "$@"
`;

/**
 * Lays the built application out as src/desktop/os/updater/installation.ts finds it, packs that, and describes it for the
 * feed of updates beside it. Answers the archive's path.
 */
export function packageApplication({ version, to, key }) {
  const { name, productName } = manifest;
  // `mkdtempSync` doesn't create parent folders.
  mkdirSync(to, { recursive: true });
  // What bears the package's name there may be a clone.
  const packing = mkdtempSync(join(resolve(to), 'packing-'));
  // Runs on `process.exit` too, as when `copyNode` gives up; an exit handler can only do
  // synchronous work.
  process.once('exit', () => rmSync(packing, { recursive: true, force: true }));
  const folder = join(packing, name);
  const own = join(folder, version);
  const write = (file, text, mode = 0o644) => writeFileSync(join(own, file), text, { mode });
  mkdirSync(own, { recursive: true });

  for (const path of ['dist/main', 'dist/preload', 'dist/pages', 'dist/spelling', 'src/renderer/tenant', 'LICENSE'])
    cpSync(join(root, path), join(own, path), { recursive: true, filter: (file) => !/\.map$|\.compiled/.test(file) });
  // Looks for package names in the scripts just copied, so it has to follow the loop above.
  for (const used of loadedPackages(join(own, 'dist/main'))) copyPackage(used, join(own, 'node_modules'));
  copyNode(join(own, 'node'));
  write('package.json', JSON.stringify({ name, productName, version, license: manifest.license }));
  write('LICENSES-of-others.txt', licences());
  write(name, start, 0o755);
  const icon = 'dist/pages/images/logo.png';
  write('installation.json', JSON.stringify({ version, start: name, icon, updateKey: publicHalf(key) }));
  // Both links are relative and so hold wherever the archive is unpacked. For version 1.2.0,
  // `current` leads to `1.2.0`, and the outer start link goes through `current`, so it follows
  // when that link is changed.
  symlinkSync(version, join(folder, 'current'));
  symlinkSync(`current/${name}`, join(folder, name));

  const archive = join(resolve(to), `${name}-${version}-linux-${process.arch}.tar.gz`);
  run('tar', [
    '--create',
    '--gzip',
    '--owner=0',
    '--group=0',
    '--sort=name',
    '--file',
    archive,
    '--directory',
    packing,
    name,
  ]);
  // Size, hash and signature are taken from the finished archive, so tar must be done.
  writeFileSync(join(to, 'latest-linux.json'), describeRelease({ archive, version, key }));
  return archive;
}

function copyNode(path) {
  // A Node built this way keeps its code in a shared library, and the executable copied alone
  // wouldn't start.
  if (process.config.variables.node_shared) {
    console.error('This Node is in pieces all over the system. Package with one from nodejs.org, which is whole.');
    process.exit(1);
  }
  copyFileSync(process.execPath, path);
}
