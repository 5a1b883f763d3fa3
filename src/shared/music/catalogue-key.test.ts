/*
 * Feeds small hand-built catalogue answers to `extractMusicKey` and compares the key it returns,
 * or null. Many rows hold two candidates at once, so the result shows which place is read first
 * and whether an unusable value ends the search or lets it go on. The last test guards the
 * reader's use of a list in place of recursion.
 */
import { expect, it } from 'vitest';
import { extractMusicKey } from './catalogue-key';

const keyRow = (value: string) => ({ heading: 'Key', value });

// In the specification list, null and the tempo row are skipped, "  F# minor " is trimmed, and
// root F# with a minor quality gives "F#m". "EB" comes back as written because spelling a key
// needs only a root, not a pitch class.
it.each<[what: string, answer: unknown, key: string | null]>([
  ["an item's own key", { music_key: 'G major' }, 'G'],
  ['the other spelling of the field', { musicKey: 'eb' }, 'Eb'],
  ['a null key that hides the one beside it', { music_key: null, musicKey: 'G' }, null],
  ['a specification list', [null, { heading: 'Tempo', value: 'C' }, keyRow('  F# minor ')], 'F#m'],
  ['a label in any case, with spaces', [{ title: ' KEY ', text: 'A' }], 'A'],
  ['a key signature, which is no key', [{ heading: 'Key Signature', value: 'A' }], null],
  ['a code that outranks the heading', [{ key: 'tempo', heading: 'Key', value: 'A' }], null],
  ['a null value that hides the text', [{ heading: 'Key', value: null, text: 'A' }], null],
  ['a blank value before a usable one', [keyRow(' '), keyRow('D')], 'D'],
  [
    'data before the own specifications',
    { data: { specifications: [keyRow('C')] }, specifications: [keyRow('D')] },
    'C',
  ],
  ['own specifications before the variant', { specifications: [keyRow('D')], variant: { music_key: 'E' } }, 'D'],
  ['the variant before the product', { variant: { music_key: 'E' }, product: { music_key: 'F' } }, 'E'],
  ['the product last', { data: null, variant: {}, product: { specifications: [keyRow('F')] } }, 'F'],
  ['a text without a root', { music_key: 'Unknown' }, null],
  ['a root outside the known spellings', { music_key: 'EB' }, 'EB'],
  ['no record at all', 'G', null],
])('reads %s', (_what, answer, key) => {
  expect(extractMusicKey(answer)).toBe(key);
});

// The loop wraps from the inside out, so the key lies under 100,000 `data` levels; a reader with
// one call per level would overflow the stack.
it('reads an answer nested deeper than the stack', () => {
  let answer: unknown = { music_key: 'Bb' };
  for (let depth = 0; depth < 100_000; depth += 1) answer = { data: answer };
  expect(extractMusicKey(answer)).toBe('Bb');
});
