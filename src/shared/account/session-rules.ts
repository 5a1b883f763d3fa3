type AccountId = string | number | null | undefined;

/**
 * Whether what is on this computer goes because another account has signed in. Only two accounts that are both known and differ
 * say so: a wrong yes would cost a church its playlists and downloads.
 */
export function shouldWipeLocalData(previousId: AccountId, newId: AccountId): boolean {
  return Boolean(previousId) && Boolean(newId) && previousId !== newId;
}
