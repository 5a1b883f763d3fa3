// Checks the types of each part of the house against what exists there: no page in the main process, neither in the shared rules.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { root } from './support/steps.mjs';

const projects = ['src/shared', 'tsconfig.json', 'tsconfig.page.json', 'service'];

export async function checkTypes() {
  const codes = await Promise.all(
    projects.map(
      (project) =>
        new Promise((resolve) => {
          const compiler = spawn(join(root, 'node_modules/.bin/tsc'), ['-p', project], { cwd: root, stdio: 'inherit' });
          compiler.on('close', resolve);
        }),
    ),
  );
  if (codes.some((code) => code !== 0)) process.exit(1);
}

if (import.meta.url === `file://${process.argv[1]}`) await checkTypes();
