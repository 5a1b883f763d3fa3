import { textOrNull } from '../../shared/values/json';

/** The id that a window hands over; null, which matches nothing, for anything but a text of some length. */
export const readId = textOrNull;

/** The same for an operation that has its own answer to the id of nothing. */
export function idOf(raw: unknown): string {
  return readId(raw) ?? '';
}

/** The ids in a list from a window, without what isn't one; anything but a list holds none. */
export function readIds(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((entry) => readId(entry) !== null) : [];
}
