/** True only for the same account: another one's sign-in asks before it removes anything. */
export const SIGN_IN_KEEPS_DOWNLOADS =
  'Your downloads and playlists are safe — sign in with the same account to keep them.';
