// npm run bench [-- NAME]: runs one benchmark, or all. Each ends with the line "NAME ratio R".
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { buildApplication } from './build.mjs';
import { ensureTests } from './support/ensure.mjs';
import { root, run } from './support/steps.mjs';

// Packages come first, since the build and the imports below need them.
await ensureTests();
await buildApplication();
/**
 * Imported here, not at the top: a static import would be resolved before `ensureTests` had a
 * chance to install vite.
 */
const { build } = await import('vite');
const { nodeProgram } = await import('./support/bundles.mjs');

/**
 * `feed.bench.ts` gives `feed`; a file that doesn't match gives an empty list, which `flatMap`
 * drops.
 */
const all = readdirSync(join(root, 'bench')).flatMap((file) => /^([\w-]+)\.bench\.ts$/.exec(file)?.[1] ?? []);
const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !all.includes(name));
// One unknown name stops the run before any benchmark is built.
if (unknown.length > 0) {
  console.error(`No benchmark named ${unknown.join(', ')}. There are: ${all.join(', ')}`);
  process.exit(1);
}
for (const name of wanted.length > 0 ? wanted : all) {
  await build(nodeProgram(`bench/${name}.bench.ts`, `dist/bench/${name}`));
  const program = `dist/bench/${name}/${name}.bench.js`;
  run(process.execPath, ['--enable-source-maps', '--expose-gc', program]);
}
