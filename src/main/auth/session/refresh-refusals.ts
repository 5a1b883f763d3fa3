import type { Log } from '../../../shared/log';
import { AuthError } from './auth-error';
import { createRefreshLadder } from './refresh-ladder';
import type { SessionRepository } from './session-repository';
import { rejectedRefreshFingerprint, tokenHint } from './token-fingerprint';

/**
 * What the service's refusals of a refresh token lead to: longer and longer waits, and after the fifth no more attempts. Which
 * token was refused is kept on disk, so that later launches don't present it again.
 */
export interface RefreshRefusals {
  /** At launch: whether the stored refusal is about this token, and still stands. */
  judgeStored(refreshToken: string | null): void;
  /** Why the token isn't presented now. A forced call comes from a request that a server has refused. */
  obstacle(options: { forced: boolean }): AuthError | null;
  /** The token endpoint has answered in this run. */
  heardServer(): void;
  note(refreshToken: string, refusal: Refusal): { readonly isLast: boolean };
  readonly hasAny: boolean;
  reset(): void;
}

export interface Refusal {
  readonly status: number;
  readonly error: string;
  readonly description: string;
  readonly tokenAgeS: number | null;
}

const MOST_REFUSALS = 5;
const FORGOTTEN_AFTER_MS = 7 * 24 * 60 * 60 * 1000;

export function createRefreshRefusals({
  repository,
  now,
  log,
}: {
  readonly repository: Pick<SessionRepository, 'getRefreshRejection' | 'setRefreshRejection'>;
  now(): number;
  readonly log: Log;
}): RefreshRefusals {
  const ladder = createRefreshLadder(now);
  let isExhausted = false;
  let isStored = false;
  /** Known from an earlier run alone; a server's word in this one makes it certain. */
  let isHearsay = false;
  let hasHeardServer = false;

  return {
    judgeStored(refreshToken) {
      const stored = repository.getRefreshRejection();
      if (!stored) return;
      const isAboutThis = refreshToken !== null && rejectedRefreshFingerprint(refreshToken) === stored.fingerprint;
      if (!isAboutThis || hasLapsed(stored.at, now())) {
        repository.setRefreshRejection(null);
        return;
      }
      isExhausted = true;
      isStored = true;
      isHearsay = true;
      log.event('auth.refresh.latched-on-init', { refresh: tokenHint(refreshToken), latch: stored.fingerprint });
    },
    obstacle({ forced }) {
      if (isExhausted) {
        const isBelief = isHearsay && !hasHeardServer;
        hasHeardServer ||= forced;
        return isBelief
          ? new AuthError('refresh-failed', 'Refresh token was rejected on a previous run — not presented again')
          : new AuthError('session-expired', 'Refresh token rejected repeatedly — sign in again');
      }
      const waitMs = ladder.blockedUntil - now();
      return waitMs > 0 ? new AuthError('session-expired', `Refresh token rejected — ${nextAttempt(waitMs)}`) : null;
    },
    heardServer() {
      hasHeardServer = true;
    },
    note(refreshToken, refusal) {
      ladder.fail();
      const { failures, blockedUntil } = ladder;
      isExhausted = failures >= MOST_REFUSALS;
      const facts = { ...refusal, refresh: tokenHint(refreshToken), rejections: failures };
      if (isExhausted) log.warn('auth.refresh.exhausted', facts);
      else if (failures === 1) {
        log.warn('auth.refresh.rejected', { ...facts, backingOffS: Math.round((blockedUntil - now()) / 1000) });
      }
      // Other refusals may be a fault of the service's own.
      const isDefinite = refusal.error === 'invalid_grant' || refusal.status === 401;
      if (isDefinite && !isStored) {
        const latch = rejectedRefreshFingerprint(refreshToken);
        isStored = true;
        repository.setRefreshRejection(latch);
        log.warn('auth.refresh.latched', { refresh: facts.refresh, latch });
      }
      return { isLast: isExhausted };
    },
    get hasAny() {
      return isExhausted || ladder.failures > 0;
    },
    reset() {
      ladder.reset();
      isExhausted = false;
      isHearsay = false;
      if (isStored) repository.setRefreshRejection(null);
      isStored = false;
    },
  };
}

export const nextAttempt = (waitMs: number): string => `next attempt in ${Math.ceil(waitMs / 1000)}s`;

/** Written in error, a refusal shuts a good token out for a week at most. A time to come is another computer's, or no time. */
function hasLapsed(at: number | null, now: number): boolean {
  return at === null || at > now || now - at > FORGOTTEN_AFTER_MS;
}
