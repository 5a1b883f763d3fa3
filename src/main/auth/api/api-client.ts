/*
 * Makes the requests to the API: resolves the address, sees to the token, sends, and reads the
 * answer for a refusal. A request to another origin goes out without a token and skips the rest. A
 * 401 leads from ask to askAgain, which forces a renewal and calls ask once more with isRetry set,
 * so a request is sent at most twice. A failed renewal or send comes back as an answer, not as a
 * rejection.
 */
import type { ApiRequestParams, ApiResponse } from '../../../shared/ipc/auth';
import { codeOf, type Log, reasonOf } from '../../../shared/log';
import type { ApiRequest } from '../../utils/http';
import { resolveApiUrl } from './api-url';
import { errorCodeOf } from './error-code';
import { createOffOriginLog } from './off-origin-log';
import { createTargetedRequest, type SendPorts, UPDATE_REQUIRED } from './send';

export interface ApiClientPorts extends SendPorts {
  readonly authManager: {
    environment(): { readonly apiBaseUrl: string | null };
    storedAccessToken(): string | null;
    isAuthenticated(): boolean;
    /** Rejects with the code "no-tokens", "refresh-failed" or "session-expired". */
    ensureValidToken(options?: { force?: boolean }): Promise<void>;
    emitSessionExpired(): void;
  };
  /** Told as each request begins and ends. */
  notifyActivity(active: boolean): void;
  readonly log: Log;
}

const SESSION_EXPIRED: ApiResponse = { success: false, status: 401, data: null, code: 'session-expired' };
/** Without a code: nothing has expired. */
const SIGNED_OUT: ApiResponse = { success: false, status: 401, data: null, error: 'Signed out — request not sent' };

/** `ride-out`: the token at hand is sent, and the server decides. */
type Readiness = 'ok' | 'expired' | 'signed-out' | 'ride-out';

/** The one place where a signed-in request is made: it renews the token before it runs out, and once after a refusal. */
export function createApiRequest(ports: ApiClientPorts): ApiRequest {
  const { authManager, isUpdateRequired, notifyActivity, log } = ports;
  const send = createTargetedRequest(ports);
  const noteOffOrigin = createOffOriginLog(log);

  async function ensureToken(force: boolean): Promise<Readiness> {
    const before = authManager.storedAccessToken();
    // Read before the renewal, since a sign-out in the meantime would clear it and the case could
    // no longer be told from nobody having been signed in.
    const hadSession = authManager.isAuthenticated();
    try {
      await authManager.ensureValidToken({ force });
      return 'ok';
    } catch (failure) {
      const code = codeOf(failure);
      if (code === 'session-expired') return 'expired';
      return code === 'no-tokens' && hadSession ? 'signed-out' : 'ride-out';
    } finally {
      // Runs after success and failure alike; a token that is gone or unchanged isn't logged.
      const after = authManager.storedAccessToken();
      if (after !== null && after !== before) log.warn('auth.api.token-refreshed', { forced: force });
    }
  }

  function giveUp(): ApiResponse {
    guarded('auth.api.session-expired-signal-failed', authManager.emitSessionExpired);
    return SESSION_EXPIRED;
  }

  /** A signal that fails is no reason for a request to. */
  function guarded(
    event: 'auth.api.session-expired-signal-failed' | 'auth.api.activity-signal-failed',
    signal: () => void,
  ): void {
    try {
      signal();
    } catch (failure) {
      log.warn(event, { message: reasonOf(failure) });
    }
  }

  async function ask(params: ApiRequestParams, isRetry: boolean): Promise<ApiResponse> {
    const target = resolveApiUrl(params.url, authManager.environment().apiBaseUrl);
    if (!target.onApiOrigin) {
      noteOffOrigin(target.host);
      // Returned directly, so a 401 from another server neither renews nor ends the session.
      return send(target, params, '');
    }
    // Asked before the token is looked at, so that a version that is too old doesn't start a
    // renewal.
    if (isUpdateRequired()) return UPDATE_REQUIRED;
    if (params.accessToken === undefined) {
      const readiness = await ensureToken(false);
      if (readiness === 'expired') return giveUp();
      if (readiness === 'signed-out') return SIGNED_OUT;
    }
    const answer = await send(target, params, params.accessToken ?? authManager.storedAccessToken() ?? '');
    // An error is set where the service gave no answer of its own, so there is no status to act
    // on.
    if (answer.error !== undefined) return answer;
    const code = errorCodeOf(answer.data);
    if (answer.status === 403 && code === 'insufficient_scope') {
      log.warn('auth.api.insufficient-scope', { status: 403 });
      return { ...answer, code };
    }
    if (answer.status !== 401) return answer;
    return isRetry ? giveUp() : askAgain(params, answer, code);
  }

  // The refused token is taken out of the params, otherwise ask would send it again in place of
  // the renewed one.
  async function askAgain(
    { accessToken: _refused, ...params }: ApiRequestParams,
    answer: ApiResponse,
    code: string | null,
  ): Promise<ApiResponse> {
    const readiness = await ensureToken(true);
    if (readiness === 'expired') return giveUp();
    const facts = { status: 401, ...(code === null ? {} : { code }) };
    if (readiness !== 'ok') {
      log.warn('auth.api.401-no-refresh', facts);
      // Nothing was renewed, so a second request would meet the same refusal; the first 401 stands
      // as the answer.
      return answer;
    }
    log.warn('auth.api.401-retry', facts);
    return ask(params, true);
  }

  return async (params) => {
    guarded('auth.api.activity-signal-failed', () => notifyActivity(true));
    try {
      // Awaited here so that the finally block runs when the request has ended and not as soon as
      // it has begun.
      return await ask(params, false);
    } finally {
      guarded('auth.api.activity-signal-failed', () => notifyActivity(false));
    }
  };
}
