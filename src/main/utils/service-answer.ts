import { parseJson } from '../../shared/values/json';
import type { HttpAnswer } from './http';

/**
 * What the service says in its answer, null for an empty one. Undefined for a page, or the way to one: a web filter answers so
 * in its place, or a network that everybody has to sign in to first.
 */
export function serviceAnswerOf({ statusCode, body }: HttpAnswer): unknown {
  if (statusCode >= 300 && statusCode < 400) return undefined;
  return body === '' ? null : parseJson(body);
}
