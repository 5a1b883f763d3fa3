/**
 * Whether a manifest may name this key: it begins with a note's letter. It is looser than the key rule of the music
 * module, which also reads the accidental.
 */
export function isValidKey(key: unknown): boolean {
  return typeof key === 'string' && /^[A-G]/i.test(key);
}
