import type { Log } from '../../../shared/log';

const MAX_DELAY_MS = 86_400_000;

export interface ExpireLeverPorts {
  readonly isPackaged: boolean;
  /** Milliseconds, from `QX_DEV_EXPIRE_SESSION_AFTER_MS`. */
  readonly delay: string | undefined;
  after(ms: number, run: () => void): unknown;
  emitSessionExpired(): void;
  readonly log: Log;
}

/** Lets a developer see an expired session without waiting for one; answers whether it is armed. */
export function armDevExpireLever({ isPackaged, delay, after, emitSessionExpired, log }: ExpireLeverPorts): boolean {
  const delayMs = delay?.trim() ? Number(delay) : Number.NaN;
  if (isPackaged || !(delayMs >= 0 && delayMs <= MAX_DELAY_MS)) return false;
  log.warn('auth.dev-expire-lever.armed', { delayMs });
  after(delayMs, () => {
    log.warn('auth.dev-expire-lever.fired', { delayMs });
    emitSessionExpired();
  });
  return true;
}
