import { attempt } from '../../../shared/values/attempt';
import { isObject, parseJson } from '../../../shared/values/json';

/** Lets one launch at a time move the profile: a file whose content names its holder. */
export interface MoveLock {
  /** Waits, blocking, for the other launch; answers false when it takes too long. */
  take(): boolean;
  release(): void;
}

export interface LockFiles {
  lstat(path: string): { readonly mtimeMs: number } | null;
  /** True when it made the file, false when there was one. */
  createExclusive(path: string, body: string): boolean;
  readFile(path: string): string | null;
  unlink(path: string): void;
}

export interface MoveLockDeps {
  readonly files: LockFiles;
  readonly pid: number;
  readonly now: () => number;
  readonly isAlive: (pid: number) => boolean;
  readonly sleep: (ms: number) => void;
  readonly randomId: () => string;
}

const LOCK_POLL_MS = 50;
const LOCK_WAIT_MS = 10_000;
const STALE_AFTER_MS = 60_000;

export function createMoveLock(path: string, { files, pid, now, isAlive, sleep, randomId }: MoveLockDeps): MoveLock {
  let body = '';
  let taken = false;

  /** Left behind by a launch that died, or that hangs. */
  function isStale(): boolean {
    const holder = parseJson(files.readFile(path) ?? '');
    const { pid: holderPid, at } = isObject(holder) ? holder : {};
    if (typeof holderPid === 'number' && !isAlive(holderPid)) return true;
    const takenAt = typeof at === 'number' ? at : files.lstat(path)?.mtimeMs;
    return takenAt !== undefined && now() - takenAt > STALE_AFTER_MS;
  }

  function tryToTake(): boolean {
    // Written anew for each try: the wait for another launch is no part of the lock's age.
    body = `${JSON.stringify({ pid, at: now(), nonce: randomId() })}\n`;
    if (files.createExclusive(path, body)) return true;
    if (!isStale()) return false;
    attempt(() => files.unlink(path), undefined);
    // Another launch may have taken the stale lock over in the same moment.
    return files.createExclusive(path, body) && files.readFile(path) === body;
  }

  return {
    take() {
      taken = tryToTake();
      for (let waitedMs = 0; !taken && waitedMs < LOCK_WAIT_MS; waitedMs += LOCK_POLL_MS) {
        sleep(LOCK_POLL_MS);
        taken = tryToTake();
      }
      return taken;
    },
    release() {
      if (taken && files.readFile(path) === body) attempt(() => files.unlink(path), undefined);
    },
  };
}
