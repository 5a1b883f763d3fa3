import { type ChildProcess, spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';

export const profileIn = (folder: string) => ({
  legacyPath: join(folder, 'old.db'),
  targetPath: join(folder, 'new.db'),
  appVersion: '3.0.0',
});

/** The gate as a program of its own, which can be killed at any moment or run as somebody else. */
export interface GateProgram {
  start(folder: string, options?: { readonly uid?: number }): ChildProcess;
  remove(): void;
}

export async function buildGateProgram(): Promise<GateProgram> {
  const root = join(import.meta.dirname, '../../../..');
  // Inside the project, where it finds the driver.
  const outDir = join(root, 'dist', `gate-${process.pid}`);
  await build({
    root,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    build: { ssr: join(import.meta.dirname, 'gate-entry.ts'), outDir, target: 'node20' },
  });
  return {
    start: (folder, { uid } = {}) =>
      spawn(process.execPath, [join(outDir, 'gate-entry.js'), folder, ...(uid === undefined ? [] : [String(uid)])]),
    remove: () => rmSync(outDir, { recursive: true }),
  };
}
