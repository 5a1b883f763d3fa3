import { canonicalJson } from '../json';
import { toDoc } from './document';
import { normalise } from './normalise';

/** Eight hexadecimal digits that change when the document's content does, and not when only its spelling does. */
export function hash(input: unknown): string {
  const text = canonicalJson(normalise(toDoc(input)));
  let digest = 2166136261;
  for (let index = 0; index < text.length; index += 1) {
    digest = Math.imul(digest ^ text.charCodeAt(index), 16777619);
  }
  return (digest >>> 0).toString(16).padStart(8, '0');
}
