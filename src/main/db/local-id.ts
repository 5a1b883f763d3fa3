/**
 * The key of a new playlist, slide or connector: the time in milliseconds and up to six characters, as in
 * `1702345678901_a3b2c1`. Customers' databases and accounts hold keys of this shape, shorter tails among them.
 */
export function generateLocalId(): string {
  return `${Date.now()}_${Math.random().toString(36).slice(2, 8)}`;
}

export function arrangementId(): string {
  return `arr_${generateLocalId()}`;
}
