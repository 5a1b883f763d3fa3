// npm run package: makes what a church installs, one archive with all but the browser, and the feed's description of it.
import { existsSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseArgs } from 'node:util';
import { buildApplication } from './build.mjs';
import { packageApplication } from './package/archive.mjs';
import { manifest } from './package/manifest.mjs';
import { makeKey } from './package/sign.mjs';
import { ensurePackages } from './support/ensure.mjs';
import { browser, missingPackages, toRun } from './support/needs.mjs';
import { root } from './support/steps.mjs';

const { values: options } = parseArgs({
  options: {
    version: { type: 'string', default: manifest.version },
    to: { type: 'string', default: join(root, 'dist/package') },
    // Installed applications take only updates that are signed with the key they were made with.
    key: { type: 'string', default: join(root, 'release-key.pem') },
  },
});

await ensurePackages();
await buildApplication();
if (!existsSync(options.key)) {
  makeKey(options.key);
  console.log(`Made ${options.key}. Keep it safe: without it, nobody can update what is installed.`);
}
const archive = packageApplication(options);
console.log(`${relative(process.cwd(), archive)}: unpack it anywhere and start lumaret-player`);
const needed = missingPackages({ ...browser, ...toRun }, () => false);
console.log(`Where it runs, Debian needs: sudo apt-get install ${needed.join(' ')}`);
