import { execFile, spawn, spawnSync } from 'node:child_process';
import { codeOf } from '../../shared/log';

/** Starts a program that outlives this process; `done` is called when it has ended or couldn't start, maybe more than once. */
export function runDetached(command: string, args: readonly string[], done: () => void): void {
  try {
    spawn(command, args, { detached: true, stdio: 'ignore' }).on('error', done).on('close', done);
  } catch {
    done();
  }
}

const PROBE_TIMEOUT_MS = 5000;

/** Runs a program to its end and holds this process meanwhile; `status` is null when it didn't run or finish. */
export function runProbe(command: string, args: readonly string[]): { status: number | null; stdout: string } {
  const { status, stdout, error } = spawnSync(command, args, { encoding: 'utf8', timeout: PROBE_TIMEOUT_MS });
  return { status: error ? null : status, stdout: stdout ?? '' };
}

const HELPER_TIMEOUT_MS = 10_000;

/** Answers what the program said; rejects with its own words where it has any. */
export function runToEnd(command: string, args: readonly string[]): Promise<string> {
  return new Promise((resolve, reject) => {
    execFile(command, args, { timeout: HELPER_TIMEOUT_MS }, (failure, output, errors) => {
      if (failure) reject(new Error(errors.trim() || failure.message));
      else resolve(output.trim());
    });
  });
}

/** Holds the whole process. */
export function sleep(ms: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);
}

/** Whether a process runs, also one of another user's. */
export function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (failure) {
    return codeOf(failure) === 'EPERM';
  }
}
