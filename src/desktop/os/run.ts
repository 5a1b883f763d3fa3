import { execFile } from 'node:child_process';

export interface Finished {
  /** Null when a signal ended it, the time limit's included. */
  readonly code: number | null;
  readonly output: string;
  readonly errors: string;
}

export interface RunOptions {
  readonly environment: NodeJS.ProcessEnv;
  readonly limitMs?: number;
}

/** The paths of many thousand chosen files. */
const MAX_OUTPUT_BYTES = 64 * 1024 * 1024;

/**
 * Runs a program, never through a shell, and answers how it ended. It doesn't outlive this process, however that ends.
 * A program that isn't there ends with code 127.
 */
export function run(program: string, args: readonly string[], options: RunOptions): Promise<Finished> {
  return new Promise((resolve, reject) => {
    const limits = { timeout: options.limitMs ?? 0, killSignal: 'SIGKILL', maxBuffer: MAX_OUTPUT_BYTES } as const;
    const settings = { env: options.environment, ...limits };
    execFile('setpriv', ['--pdeathsig', 'KILL', program, ...args], settings, (error, output, errors) => {
      const code = error ? error.code : 0;
      if (typeof code === 'string') reject(error);
      else resolve({ code: code ?? null, output, errors: errors.trim() });
    });
  });
}
