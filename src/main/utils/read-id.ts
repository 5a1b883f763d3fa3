import { textOrNull } from '../../shared/values/json';

/** The id that a window hands over; null, which matches nothing, for anything but a text of some length. */
export const readId = textOrNull;

/** The ids in a list from a window, without what isn't one; anything but a list holds none. */
export function readIds(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((entry) => readId(entry) !== null) : [];
}
