export const UNDO_WINDOW_SECONDS = 7 * 86_400;

/** Until when a song's upgrade can be undone; null while its package is on the way. Unix seconds. */
export function undoEnds({ upgradedAt }: { readonly upgradedAt: number | null }): number | null {
  return upgradedAt === null ? null : upgradedAt + UNDO_WINDOW_SECONDS;
}
