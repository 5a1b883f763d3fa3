/** A text of the account's playlists; null for anything else. Some writers send a text of digits as a number. */
export function wireText(value: unknown): string | null {
  if (typeof value === 'string') return value;
  return typeof value === 'number' && Number.isFinite(value) ? String(value) : null;
}
