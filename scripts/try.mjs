// npm run try -- [--headless] FILE…: plays these pictures, sounds and videos live, on a profile that is thrown away at the end.
import { buildApplication } from './build.mjs';
import { ensureTests } from './support/ensure.mjs';
import { step } from './support/steps.mjs';

await ensureTests();
await step(
  'try',
  { reads: ['src', 'e2e/support', 'service', 'scripts', 'package-lock.json'], makes: ['dist/try'] },
  async () => {
    const { build } = await import('vite');
    const { nodeProgram } = await import('./support/bundles.mjs');
    await build(nodeProgram('scripts/try/play-files.ts', 'dist/try'));
  },
);
const { playFiles, readFiles } = await import('../dist/try/play-files.js');

const headless = process.argv.includes('--headless');
const read = await readFiles(process.argv.slice(2).filter((argument) => argument !== '--headless'));
if ('refused' in read) {
  console.error(read.refused);
  process.exit(1);
}
await buildApplication();
await playFiles(read.files, { headless });
