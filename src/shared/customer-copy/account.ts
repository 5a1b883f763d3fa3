const SIGN_IN_HELP_QUESTION = 'Having trouble signing in?';
const SESSION_EXPIRED = 'Your session has expired.';

/** The help with signing in, and the door to it. */
export const LOGIN_HELP_COPY = {
  doorHint: SIGN_IN_HELP_QUESTION,
  title: SIGN_IN_HELP_QUESTION,
} as const;

/** What leaving an account takes that it never had. */
export const ARRANGEMENTS_DELETED_TOO = 'Your saved arrangements are only on this device, and will be deleted too.';

/** A sign-in that has lapsed. */
export const SESSION_EXPIRED_COPY = {
  short: SESSION_EXPIRED,
  prompt: `${SESSION_EXPIRED} Please sign in again to continue.`,
} as const;
