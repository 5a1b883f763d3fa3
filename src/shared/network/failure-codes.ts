/** This computer doesn't know who signed the certificate, as behind a network that signs all traffic anew. */
const UNTRUSTED_CHAIN_CODES = [
  'SELF_SIGNED_CERT_IN_CHAIN',
  'DEPTH_ZERO_SELF_SIGNED_CERT',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
  'UNABLE_TO_GET_ISSUER_CERT',
  'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
  'CERT_UNTRUSTED',
  'CERT_SIGNATURE_FAILURE',
  'ERR_CERT_AUTHORITY_INVALID',
];

/** With a wrong clock or a lapsed certificate too, which the advice for such a network can't cure. */
const CERTIFICATE_ERROR_CODES = [
  ...UNTRUSTED_CHAIN_CODES,
  'ERR_TLS_CERT_ALTNAME_INVALID',
  'CERT_HAS_EXPIRED',
  'CERT_NOT_YET_VALID',
  'ERR_CERT_DATE_INVALID',
  'ERR_CERT_COMMON_NAME_INVALID',
  'ERR_CERT_INVALID',
  'ERR_CERT_REVOKED',
  'ERR_CERT_WEAK_SIGNATURE_ALGORITHM',
];

/**
 * Nothing was resolved or reached, or the connection was lost before an answer. The names that begin with `ERR_` also stand in
 * what earlier releases stored of failed downloads.
 */
export const CONNECTION_CODES: readonly string[] = [
  'ENOTFOUND',
  'EAI_AGAIN',
  'ECONNREFUSED',
  'ECONNRESET',
  'ECONNABORTED',
  'ETIMEDOUT',
  'ENETUNREACH',
  'ENETDOWN',
  'EHOSTUNREACH',
  'EHOSTDOWN',
  'EPIPE',
  'ERR_NAME_NOT_RESOLVED',
  'ERR_NAME_RESOLUTION_FAILED',
  'ERR_INTERNET_DISCONNECTED',
  'ERR_NETWORK_CHANGED',
  'ERR_ADDRESS_UNREACHABLE',
  'ERR_CONNECTION_REFUSED',
  'ERR_CONNECTION_RESET',
  'ERR_CONNECTION_CLOSED',
  'ERR_CONNECTION_ABORTED',
  'ERR_CONNECTION_FAILED',
  'ERR_CONNECTION_TIMED_OUT',
  'ERR_TIMED_OUT',
  'ERR_EMPTY_RESPONSE',
  'ERR_PROXY_CONNECTION_FAILED',
  'ERR_TUNNEL_CONNECTION_FAILED',
];

/** A web filter answers in the service's place, or a network that everybody has to sign in to first. */
export const FOREIGN_ANSWER = 'ERR_FOREIGN_ANSWER';

/** Whoever stands before the service answers for it while it can't. */
export const SERVICE_DOWN = 'ERR_SERVICE_DOWN';

/** What an answer means that isn't the service's own. */
export const strangerAnswer = (status: number) => (status >= 500 ? SERVICE_DOWN : FOREIGN_ANSWER);

/** Thrown as a lost connection is, with its code in its message too: of a failed file, that is what is stored. */
export const strangerFailure = (code: ReturnType<typeof strangerAnswer>): Error =>
  Object.assign(new Error(code), { code });

/** Parts of messages, since their wording gains hints from one version of the runtime to the next. */
const CERTIFICATE_MESSAGES = ['self signed certificate', 'unable to verify', 'unable to get local issuer'];

const isOneOf = (codes: readonly string[]) => (code: unknown) =>
  typeof code === 'string' && codes.includes(code.toUpperCase());

export const isUntrustedChainCode = isOneOf(UNTRUSTED_CHAIN_CODES);
export const isCertificateErrorCode = isOneOf(CERTIFICATE_ERROR_CODES);
export const isConnectionCode = isOneOf(CONNECTION_CODES);

/** Whether a failure that arrives as words alone speaks of a lost connection. */
export const looksOffline = (message: string): boolean =>
  message.includes('timed out') || CONNECTION_CODES.some((code) => message.includes(code));

/** For a failure that arrives without a code. */
export function hasCertificateSignature(message: unknown): boolean {
  if (typeof message !== 'string') return false;
  // Node writes "self-signed" since version 18.
  const text = message.toLowerCase().replaceAll('self-signed', 'self signed');
  return CERTIFICATE_MESSAGES.some((part) => text.includes(part));
}
