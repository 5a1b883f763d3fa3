// npm start: installs what is missing, builds what has changed, and opens the application.
import { spawn } from 'node:child_process';
import { buildApplication } from './build.mjs';
import { ensureApplication } from './ensure.mjs';
import { root } from './steps.mjs';

await ensureApplication();
await buildApplication();
const command = ['dist/main/entry.cjs', ...process.argv.slice(2)];
const application = spawn(process.execPath, command, { cwd: root, stdio: 'inherit' });
// Whoever ends this process means the application, which then quits in order.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => application.kill(signal));
application.on('exit', (code) => process.exit(code ?? 1));
