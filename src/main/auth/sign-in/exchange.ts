/*
 * Trades the browser's code and its verifier for tokens with a single form post, and turns each
 * outcome into a value that the caller can branch on. An answer of the service goes to
 * `readAnswer`, a failed request to `notReached`, and both log a failure under one event, told
 * apart by `phase`. The optional `code` is what the sign-in flow sorts failures by, while `detail`
 * ends up in the reference shown to the operator.
 */
import { type Log, reasonOf } from '../../../shared/log';
import { strangerAnswer } from '../../../shared/network/failure-codes';
import { parseJson, recordOf, textOrNull } from '../../../shared/values/json';
import type { HttpAnswer, HttpError, HttpRequest } from '../../utils/http';
import { postForm, redactTokens } from '../token-endpoint';
import type { OAuthEndpoints } from './pkce';

export type ExchangeAnswer =
  | {
      readonly success: true;
      readonly accessToken: string;
      readonly refreshToken: string;
      readonly expiresInSec: number;
      readonly scope?: string;
    }
  | {
      readonly success: false;
      readonly error: string;
      /** For the support reference. */
      readonly detail: string;
      /** Only of an exchange that never reached the service. */
      readonly code?: string;
    };

/** Takes the browser's code to the token endpoint; never rejects. */
export async function exchangeCode(
  { request, log }: { readonly request: HttpRequest; readonly log: Log },
  { code, codeVerifier }: { readonly code: string; readonly codeVerifier: string },
  { tokenUrl, clientId, redirectUri }: Omit<OAuthEndpoints, 'authUrl'>,
): Promise<ExchangeAnswer> {
  const form = {
    grant_type: 'authorization_code',
    client_id: clientId,
    code,
    redirect_uri: redirectUri,
    code_verifier: codeVerifier,
  };
  return postForm(request, tokenUrl, form).then(
    (answer) => readAnswer(answer, log),
    (failure: unknown) => notReached(failure, log),
  );
}

function notReached(failure: unknown, log: Log): ExchangeAnswer {
  // Something thrown that isn't an Error has neither field, so the answer falls back to the detail
  // 'transport' and carries no `code` key.
  const { code, families }: Partial<HttpError> = failure instanceof Error ? failure : {};
  const error = reasonOf(failure) || 'Network error';
  log.warn('auth.oauth.exchange-failed', {
    phase: 'transport',
    code: code ?? null,
    message: error,
    families: families ?? null,
  });
  return { success: false, error, detail: code ?? 'transport', ...(code === undefined ? {} : { code }) };
}

function readAnswer({ statusCode: status, body }: HttpAnswer, log: Log): ExchangeAnswer {
  const parsed = parseJson(body);
  // Tested before the status, so a 502 with an HTML page is told as 'http-502' and not as
  // 'unknown_error'. Tokens are redacted before the cut to 300 characters, since a cut made first
  // could leave half a token that no longer matches.
  if (parsed === undefined) {
    // Without the parser's own message, which quotes the body.
    const bodyPrefix = redactTokens(body).slice(0, 300);
    log.warn('auth.oauth.exchange-failed', { phase: 'non-json', status, bodyPrefix });
    const [detail, code] = [`http-${status}`, strangerAnswer(status)];
    return { success: false, error: 'Invalid response from server', detail, code };
  }
  const answer = recordOf(parsed);
  // Only 200 counts: a 201 is refused even with both tokens in it. The description goes to the log
  // alone.
  if (status !== 200) {
    const error = typeof answer.error === 'string' ? answer.error : 'unknown_error';
    const description = typeof answer.error_description === 'string' ? answer.error_description : '';
    log.warn('auth.oauth.exchange-failed', { phase: 'rejected', status, error, description });
    return { success: false, error, detail: error };
  }
  const accessToken = textOrNull(answer.access_token);
  const refreshToken = textOrNull(answer.refresh_token);
  if (accessToken === null || refreshToken === null) {
    log.warn('auth.oauth.exchange-failed', { phase: 'malformed-200', status });
    return { success: false, error: 'Invalid response from server', detail: 'malformed' };
  }
  // Without a numeric `expires_in` the lifetime is 0, so the caller's expiry is the moment of
  // sign-in.
  return {
    success: true,
    accessToken,
    refreshToken,
    expiresInSec: typeof answer.expires_in === 'number' ? answer.expires_in : 0,
    ...(typeof answer.scope === 'string' ? { scope: answer.scope } : {}),
  };
}
