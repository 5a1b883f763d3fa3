import { canonicalJson } from '../values/json';
import { fingerprint } from '../values/texts/fingerprint';
import { toDoc } from './document';
import { normalise } from './normalise';

/** Eight hexadecimal digits that change when the document's content does, and not when only its spelling does. */
export function hash(input: unknown): string {
  return fingerprint(canonicalJson(normalise(toDoc(input))));
}
