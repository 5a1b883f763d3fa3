// npm test: format, lint, types, unit tests, then the whole application in a real browser.
import { buildApplication } from './build.mjs';
import { ensureTests } from './support/ensure.mjs';
import { step, tool } from './support/steps.mjs';
import { runTests } from './support/tests.mjs';

await ensureTests();
const { checkTypes } = await import('./types.mjs');

const folders = ['src', 'service', 'e2e', 'bench', 'scripts'];
const code = [...folders, 'package.json', 'package-lock.json', 'biome.json', 'vitest.config.ts'];
const types = ['tsconfig.json', 'tsconfig.base.json', 'tsconfig.page.json'];
const always = true;

await step('lint', { reads: code, always }, () => void tool('biome', ['check', '--error-on-warnings']));
await step('types', { reads: [...code, ...types], always }, checkTypes);
let passed = 0;
passed += await step('unit-tests', { reads: code, always }, () => tests(['unit']));
await buildApplication();
passed += await step('whole-application-tests', { reads: code, always }, () =>
  tests(['views', 'whole', 'page', 'room'], { tries: 3 }),
);
console.log(`${passed} passed, 0 failed`);

/** Answers how many passed; with a failure among them, the run ends here. */
function tests(projects, options) {
  const now = runTests(projects, options);
  if (now.failed === 0) return now.passed;
  console.log(`${passed + now.passed} passed, ${now.failed} failed`);
  process.exit(1);
}
