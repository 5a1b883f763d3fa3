/**
 * `no-tokens`: nobody is signed in. `refresh-failed`: the token couldn't be renewed, and the session may still be good.
 * `session-expired`: the service has refused the refresh token.
 */
export type AuthErrorCode = 'no-tokens' | 'refresh-failed' | 'session-expired';

export class AuthError extends Error {
  override name = 'AuthError';
  constructor(
    readonly code: AuthErrorCode,
    message: string = code,
  ) {
    super(message);
  }
}
