// npm start: installs what is missing, builds what has changed, and opens the application.
import { spawn } from 'node:child_process';
import { buildApplication } from './build.mjs';
import { ensureApplication, ensureDatabase } from './support/ensure.mjs';
import { startService } from './support/service.mjs';
import { root } from './support/steps.mjs';

// Without the brand's online service there is nobody to sign in to: one on this computer stands in for it.
const ownBase = process.env.CORVANE_API_BASE;
await ensureApplication({ withService: !ownBase });
// The service has much to make, and begins while the rest is built.
const [service] = await Promise.all([ownBase ? null : startService(), buildApplication(), ensureDatabase()]);
const command = ['dist/main/entry.cjs', ...process.argv.slice(2)];
const env = { ...process.env, CORVANE_API_BASE: ownBase ?? service.origin };
const application = spawn(process.execPath, command, { cwd: root, stdio: 'inherit', env });
// Whoever ends this process means the application, which then quits in order.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => application.kill(signal));
application.on('exit', (code) => process.exit(code ?? 1));
