// npm run check: types, lint, and the unit tests that what changed can reach. With folders or files as arguments, the tests
// that lie in or beside them, the views' among them.
import { tool } from './support/steps.mjs';
import { checkTypes } from './types.mjs';

const only = process.argv.slice(2);
tool('biome', ['check', '--error-on-warnings', ...only]);
await checkTypes();
// A file's tests have its name, but for what follows the dot.
const beside = only.map((path) => path.replace(/\.\w+$/, '.'));
const chosen = only.length > 0 ? ['--project', 'views', '--passWithNoTests', ...beside] : ['--changed'];
tool('vitest', ['run', '--project', 'unit', ...chosen]);
