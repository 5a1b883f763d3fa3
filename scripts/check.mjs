// npm run check: types, lint, and the unit tests that what changed can reach. Folders or files as arguments narrow the tests.
import { tool } from './steps.mjs';
import { checkTypes } from './types.mjs';

const only = process.argv.slice(2);
tool('biome', ['check', '--error-on-warnings', ...only]);
await checkTypes();
tool('vitest', ['run', '--project', 'unit', ...(only.length > 0 ? only : ['--changed'])]);
