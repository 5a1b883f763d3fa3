// npm test: format, lint, types, unit tests, then the whole application in a real browser.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildApplication } from './build.mjs';
import { ensureTests } from './ensure.mjs';
import { root, step, tool } from './steps.mjs';

await ensureTests();
const { checkTypes } = await import('./types.mjs');

const code = ['src', 'e2e', 'bench', 'scripts', 'package.json', 'package-lock.json', 'biome.json', 'vitest.config.ts'];
const types = ['tsconfig.json', 'tsconfig.base.json', 'tsconfig.page.json'];
const always = true;

await step('lint', { reads: code, always }, () => void tool('biome', ['check', '--error-on-warnings']));
await step('types', { reads: [...code, ...types], always }, checkTypes);
const unit = await step('unit-tests', { reads: code, always }, () => tests('unit'));
await buildApplication();
const whole = await step('whole-application-tests', { reads: code, always }, () => tests('page', 'whole'));

console.log(`${unit + whole} passed, 0 failed`);

function tests(...projects) {
  const report = join(root, 'node_modules', '.steps', `${projects[0]}-report.json`);
  const chosen = projects.flatMap((project) => ['--project', project]);
  tool('vitest', ['run', ...chosen, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`]);
  return JSON.parse(readFileSync(report, 'utf8')).numPassedTests;
}
