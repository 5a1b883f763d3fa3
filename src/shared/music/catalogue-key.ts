import { isObject } from '../values/json';
import { keySpelling } from './music-key';

/**
 * The key of a song in its written form ("F# minor" gives "F#m"), out of a catalogue answer: an item document, a
 * specification list, or either nested in the other. Null when the answer names none.
 */
export function extractMusicKey(answer: unknown): string | null {
  return keySpelling(rawKeyValue(answer));
}

/** The first key text on the way through the answer: its own fields, its data, its specifications, its variant. */
function rawKeyValue(answer: unknown): string | null {
  // A list of what is still to read, the next one last: a deeply nested answer can't exhaust the stack.
  const unread = [answer];
  while (unread.length > 0) {
    const value = unread.pop();
    if (Array.isArray(value)) {
      const key = specifiedKey(value);
      if (key !== null) return key;
    } else if (isObject(value)) {
      const key = usableText(value.music_key === undefined ? value.musicKey : value.music_key);
      if (key !== null) return key;
      unread.push(value.product, value.variant, value.specifications);
      if (value.data !== value) unread.push(value.data);
    }
  }
  return null;
}

function specifiedKey(specifications: readonly unknown[]): string | null {
  for (const row of specifications) {
    if (!isObject(row)) continue;
    const label = [row.key, row.heading, row.label, row.name, row.title].find((text) => typeof text === 'string');
    if (label?.trim().toLowerCase() !== 'key') continue;
    const key = usableText(row.value === undefined ? row.text : row.value);
    if (key !== null) return key;
  }
  return null;
}

function usableText(value: unknown): string | null {
  return typeof value === 'string' ? value.trim() || null : null;
}
