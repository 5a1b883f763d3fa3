/*
 * Pins when a title already names its text: it starts, once trimmed and in any case, with the word
 * "text" and no letter, digit or underscore follows.
 */
import { expect, it } from 'vitest';
import { withTextPrefix } from './text-title';

it.each(['Text', 'tEXT on a photograph', ' \u00a0\ufeffText ', 'Text-only', 'text: notices', "Text's end", 'Text.'])(
  'leaves %j, which names its text, as it is',
  (title) => expect(withTextPrefix(title)).toBe(title),
);

// The trimming is for the test alone: ' Sunrise ' keeps its own spaces behind the prefix.
it.each(['', ' Sunrise ', 'Textures', 'Text2', 'Text_one', 'Texté', 'Text½', 'My text'])(
  'puts the prefix before %j',
  (title) => expect(withTextPrefix(title)).toBe(`Text + ${title}`),
);
