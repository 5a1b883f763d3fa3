import { createRequire } from 'node:module';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { createCompiledScripts } from './compiled-scripts';
import { letHeapGrow } from './host/heap';
import type { main } from './main';

const folder = dirname(fileURLToPath(import.meta.url));
const load = createRequire(import.meta.url);
const scripts = createCompiledScripts(load, folder);
const application: { readonly main: typeof main } = load('./main.cjs');

void application.main(folder).then(() => {
  // In this order: what is compiled goes with the flags of its time.
  scripts.keep();
  letHeapGrow();
});
