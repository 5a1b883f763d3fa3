import { createHash } from 'node:crypto';

/** Tells one token from another in the field log without revealing it. */
export function tokenHint(token: string | null): string {
  return token ? `…${token.slice(-4)} (len=${token.length})` : 'absent';
}

/** Never changes: another one would leave every stored fingerprint without its token. */
const PREFIX = 'rejected-refresh-v1:';

/** By which a refused refresh token is known again after a relaunch. */
export function rejectedRefreshFingerprint(token: string): string {
  return createHash('sha256').update(`${PREFIX}${token}`).digest('hex').slice(0, 16);
}
