import { attempt } from '../../../shared/values/attempt';
import type { PendingAuth } from './pkce';

/** What the browser brought back. */
export interface CallbackReading {
  readonly code: string | null;
  readonly state: string | null;
  readonly error: string | null;
}

export type CallbackDecision =
  | { readonly ok: true; readonly code: string; readonly codeVerifier: string }
  | { readonly ok: false; readonly reason: CallbackRefusal; readonly detail?: string };

export type CallbackRefusal = 'no-pending-flow' | 'state-mismatch' | 'oauth-error' | 'flow-expired' | 'no-code';

const VALID_FOR_MS = 600_000;

export function parseCallback(link: string): CallbackReading {
  const parameters = attempt(() => new URL(link).searchParams, null);
  if (!parameters) return { code: null, state: null, error: 'invalid_callback' };
  return { code: parameters.get('code'), state: parameters.get('state'), error: parameters.get('error') };
}

/**
 * Whether the callback's code may be exchanged. Any web page can open such a link: a code needs the state that only the
 * sign-in's own page knows, and an error with another state is somebody else's. Some sign-in pages report an error without one.
 */
export function decideCallback(
  pending: PendingAuth | null,
  { code, state, error }: CallbackReading,
  now: number,
): CallbackDecision {
  const isForeign = pending !== null && state !== pending.state;
  if (error !== null && !(isForeign && state !== null)) {
    return { ok: false, reason: 'oauth-error', ...(looksLikeCode(error) ? { detail: error } : {}) };
  }
  if (!pending) return { ok: false, reason: 'no-pending-flow' };
  if (isForeign) return { ok: false, reason: 'state-mismatch' };
  if (now - pending.startedAt > VALID_FOR_MS) return { ok: false, reason: 'flow-expired' };
  return code ? { ok: true, code, codeVerifier: pending.codeVerifier } : { ok: false, reason: 'no-code' };
}

/** The operator is shown it, so it can't be a sentence that a web page made up. */
const looksLikeCode = (error: string): boolean => /^[\w.-]{1,64}$/.test(error);
