// npm test: format, lint, types, unit tests, then the whole application in a real browser.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildApplication } from './build.mjs';
import { ensureTests } from './ensure.mjs';
import { root, step, tool } from './steps.mjs';

await ensureTests();
const { checkTypes } = await import('./types.mjs');

const folders = ['src', 'service', 'e2e', 'bench', 'scripts'];
const code = [...folders, 'package.json', 'package-lock.json', 'biome.json', 'vitest.config.ts'];
const types = ['tsconfig.json', 'tsconfig.base.json', 'tsconfig.page.json'];
const always = true;

await step('lint', { reads: code, always }, () => void tool('biome', ['check', '--error-on-warnings']));
await step('types', { reads: [...code, ...types], always }, checkTypes);
let passed = 0;
passed += await step('unit-tests', { reads: code, always }, () => tests('unit'));
await buildApplication();
passed += await step('whole-application-tests', { reads: code, always }, () => tests('views', 'page', 'whole'));
console.log(`${passed} passed, 0 failed`);

/** Answers how many passed; with a failure among them, the run ends here. */
function tests(...projects) {
  const report = join(root, 'dist', '.steps', `${projects[0]}-report.json`);
  const chosen = projects.flatMap((project) => ['--project', project]);
  const args = ['run', ...chosen, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  tool('vitest', args, {
    onFailure() {
      const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
      // The tests of a file that can't be loaded count as none.
      console.log(`${passed + numPassedTests} passed, ${Math.max(1, numFailedTests)} failed`);
    },
  });
  return JSON.parse(readFileSync(report, 'utf8')).numPassedTests;
}
