import { spawn } from 'node:child_process';
import { setMaxListeners } from 'node:events';

/** Runs a program to its end; rejects with its last words when it fails. The signal kills it. */
export function run(command: string, args: readonly (string | number)[], signal: AbortSignal): Promise<void> {
  // Each program listens until it has ended, and a song has more than ten of them at work.
  setMaxListeners(0, signal);
  return new Promise((resolve, reject) => {
    const child = spawn(command, args.map(String), {
      signal,
      killSignal: 'SIGKILL',
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    let words = '';
    child.stderr.on('data', (data) => {
      words = `${words}${data}`.slice(-400);
    });
    child.on('error', reject);
    child.on('close', (code) =>
      code === 0 ? resolve() : reject(new Error(`${command} ended with ${code}: ${words}`)),
    );
  });
}

export const ffmpeg = (args: readonly (string | number)[], signal: AbortSignal): Promise<void> =>
  run('ffmpeg', ['-nostdin', '-v', 'error', '-y', ...args], signal);
