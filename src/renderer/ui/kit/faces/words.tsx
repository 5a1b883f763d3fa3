import { type Wording, wordsOf } from '../../../../shared/words/wording';
import { Spell } from '../../window/spelling/spelling';

/** Our own words in the account's spelling, and names as they are. */
export const Words = ({ of }: { readonly of: Wording }) => ('copy' in of ? <Spell>{of.copy}</Spell> : of.name);

/** A text of our own, in parts where it holds a name. */
export const Sentence = ({ of }: { readonly of: string | readonly Wording[] }) =>
  typeof of === 'string' ? <Spell>{of}</Spell> : of.map((part) => <Words key={wordsOf(part)} of={part} />);
