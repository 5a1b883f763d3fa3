// npm start: installs what is missing, builds what has changed, and opens the application.
import { buildApplication } from './build.mjs';
import { ensureApplication } from './ensure.mjs';
import { run } from './steps.mjs';

await ensureApplication();
await buildApplication();
run(process.execPath, ['--enable-source-maps', 'dist/main/entry.js', ...process.argv.slice(2)]);
