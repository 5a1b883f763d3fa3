import { spawn } from 'node:child_process';

/** Some programs run on as what they have started; a failure comes at once, so whatever still runs by then went well. */
const FAILS_WITHIN_MS = 4_000;

/** Starts a program that outlives this process. Answers its exit code, 0 for one that goes on running; rejects when it can't start. */
export function startApart(program: string, args: readonly string[], env: NodeJS.ProcessEnv): Promise<number> {
  return new Promise((started, failed) => {
    const child = spawn(program, args, { env, detached: true, stdio: 'ignore' });
    const patience = setTimeout(started, FAILS_WITHIN_MS, 0);
    child.on('error', (error) => {
      clearTimeout(patience);
      failed(error);
    });
    child.on('exit', (code) => {
      clearTimeout(patience);
      // A signal leaves none.
      started(code ?? 1);
    });
    child.unref();
  });
}
