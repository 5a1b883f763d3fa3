const SESSION_EXPIRED = 'Your session has expired.';

/** For a sign-in that has lapsed: the banner names it, the dialog also says what to do. */
export const SESSION_EXPIRED_COPY = {
  short: SESSION_EXPIRED,
  prompt: `${SESSION_EXPIRED} Please sign in again to continue.`,
} as const;
