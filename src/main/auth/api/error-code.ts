import { recordOf } from '../../../shared/values/json';

/** The server writes it, and it reaches the field log. */
const MAX_LENGTH = 64;

/** What a refusal calls itself: `error` in the form of OAuth, `code` in the API's own. */
export function errorCodeOf(data: unknown): string | null {
  const { error, code } = recordOf(data);
  const named = [error, code].find((word) => typeof word === 'string');
  return named === undefined ? null : named.slice(0, MAX_LENGTH);
}
