import { cpSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
// @ts-expect-error The build's own scripts have no types.
import { nodeProgram, pageScript, spelling } from '../../../scripts/support/bundles.mjs';

const root = fileURLToPath(new URL('../../..', import.meta.url));

/**
 * Builds the small application that shows the shell alone; answers its main script. Test files run side by side, and a
 * build empties its folder: each has one of its own.
 */
export async function buildShellFixture(name: string): Promise<string> {
  const builtFolder = `dist/e2e/${name}`;
  await build(nodeProgram('e2e/fixtures/shell/main.ts', builtFolder));
  await Promise.all([
    build(spelling(`${builtFolder}/spelling`)),
    build(pageScript('src/desktop/page/bridge.ts', 'desktop', `${builtFolder}/preload`)),
    build(pageScript('e2e/fixtures/shell/bridge.ts', 'bridge', `${builtFolder}/preload`)),
  ]);
  for (const page of ['index.html', 'output.html']) {
    cpSync(`${root}/e2e/fixtures/shell/${page}`, `${root}/${builtFolder}/pages/${page}`);
  }
  return `${root}/${builtFolder}/main.js`;
}
