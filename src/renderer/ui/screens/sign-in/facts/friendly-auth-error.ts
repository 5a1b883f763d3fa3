/*
 * Turns a sign-in failure into one of three messages: blocked network, lost connection, or a
 * passing fault. The tests run in that order and the first match wins, with the passing fault as
 * the fallback.
 */
import {
  FOREIGN_ANSWER,
  hasCertificateSignature,
  isCertificateErrorCode,
  isConnectionCode,
  isUntrustedChainCode,
} from '../../../../../shared/network/failure-codes';

const CONNECTION_MESSAGE =
  "We couldn't reach the sign-in server. Please check your internet connection, then click Sign in to try again.";
const TRANSIENT_MESSAGE =
  "We couldn't finish signing you in. This is usually temporary — please click Sign in to try again. If it keeps happening, contact support.";
const blockedMessage = (app: string): string =>
  `We couldn't finish signing you in. It looks like this network is blocking ${app}. This often happens on school, church or office Wi‑Fi. Please ask whoever looks after the network to allow ${app}, or try a different connection.`;

/** What the text of a lost connection holds, where no code came along. */
const CONNECTION_SIGNATURES = [
  'enotfound',
  'econnrefused',
  'etimedout',
  'econnreset',
  'enetunreach',
  'eai_again',
  'getaddrinfo',
  'network',
  'offline',
  'failed to fetch',
  'timed out',
  'socket hang up',
];

/** The one sentence that a failed sign-in shows: what the customer can do about it. */
export function friendlyAuthError(
  error: string,
  { reason, code, appName }: { readonly reason?: string; readonly code?: string; readonly appName?: string } = {},
): string {
  // The signatures are in lower case, so "Network error" matches 'network' only after this.
  const text = error.toLowerCase();
  // Wording counts only when the code is not itself a certificate code; otherwise the code
  // decides.
  const isInspected =
    reason === 'certificate' ||
    isUntrustedChainCode(code) ||
    (!isCertificateErrorCode(code) && hasCertificateSignature(text));
  // " Player " becomes "Player", and a missing or blank name becomes "this app". That is why this
  // uses `||` and not `??`.
  if (isInspected || code === FOREIGN_ANSWER) return blockedMessage(appName?.trim() || 'this app');
  const isLost =
    reason === 'connection' ||
    isConnectionCode(code) ||
    CONNECTION_SIGNATURES.some((signature) => text.includes(signature));
  return isLost ? CONNECTION_MESSAGE : TRANSIENT_MESSAGE;
}
