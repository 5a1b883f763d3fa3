// Starts the stand-in of the brand's online service, or finds the one that another `npm start` has started.
import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { root, step } from './steps.mjs';

/** Fixed, since the application signs out when its service moves. Not one that a system hands out by itself. */
const PORT = 17_480;

export async function startService() {
  await step(
    'service',
    { reads: ['service', 'src/shared/songs/package', 'scripts/support/bundles.mjs'], makes: ['dist/service'] },
    async () => {
      const { build } = await import('vite');
      const { nodeProgram } = await import('./bundles.mjs');
      await build(nodeProgram('service/main.ts', 'dist/service'));
    },
  );
  // It ends when this end of its input closes, however this process ends.
  const service = spawn(process.execPath, ['dist/service/main.js', `${PORT}`], {
    cwd: root,
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  const lines = createInterface({ input: service.stdout });
  const origin = await new Promise((resolve) => {
    lines.once('line', resolve);
    service.once('exit', () => resolve(null));
  });
  if (!origin) process.exit(1);
  lines.on('line', (line) => console.log(line));
  return { origin };
}
