import type { Wording } from '../../../../shared/customer-copy/wording';
import { Spell } from '../../shell/spelling/spelling';

/** Our own words in the account's spelling, and names as they are. */
export const Words = ({ of }: { readonly of: Wording }) => ('copy' in of ? <Spell>{of.copy}</Spell> : of.name);
