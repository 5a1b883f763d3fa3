/*
 * Renders a sentence in the spelling that the window uses.
 */
import { useSpell } from '../../../window/spelling/spelling';
import { type Sentence, written } from '../facts/save-options';

export const SentenceWords = ({ of }: { readonly of: Sentence }) => written(of, useSpell());
