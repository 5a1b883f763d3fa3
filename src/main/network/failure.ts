import { isObject, textOrNull } from '../../shared/values/json';

export interface NetworkFailure {
  readonly message: string;
  readonly code: string | null;
}

/**
 * A failed exchange by the names that retries and advice know. The client speaks in Node's words, and some of those don't say
 * what happened.
 */
export function networkFailure(failure: unknown): NetworkFailure {
  const code = isObject(failure) ? textOrNull(failure.code) : null;
  const message = failure instanceof Error ? failure.message : String(failure);
  if (code === 'EPROTO' || code?.startsWith('ERR_SSL_')) return { message, code: 'ERR_SSL_PROTOCOL_ERROR' };
  if (message === 'aborted') return { message: 'Response aborted', code };
  // Where several addresses of a host failed, the one error for all of them has no message.
  return { message: message || code || 'Network error', code };
}
