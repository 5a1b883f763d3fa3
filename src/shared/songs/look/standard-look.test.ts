/*
 * Checks the Standard look from its stored colour to the background it gives. The chosen and brand
 * colours are read together, since one table expects both the colour shown and the value stored
 * for each pair; the rest covers spotting the look in a variant's specifications and comparing
 * backgrounds.
 */
import { expect, it } from 'vitest';
import {
  isStandardBackground,
  isStandardLook,
  lookBackground,
  sameBackground,
  standardColour,
  standardLook,
  storedStandardColour,
} from './standard-look';

// An unreadable choice falls back to the brand's colour and stores nothing. Without a brand colour
// there is no colour to show, yet a readable choice is still stored. The row ending in a line
// break guards the pattern's end, as that string is seven characters plus one more.
it.each<[chosen: unknown, brand: unknown, colour: string | null, stored: string | null]>([
  ['#AABBCC', '#112233', '#aabbcc', '#aabbcc'],
  ['#112233', '#112233', '#112233', null],
  ['red', '#112233', '#112233', null],
  ['#abc', '#112233', '#112233', null],
  ['#aabbcc\n', '#112233', '#112233', null],
  [null, '#11223F', '#11223f', null],
  ['#aabbcc', '', null, '#aabbcc'],
  [null, undefined, null, null],
])('chosen %j under the brand %j, the colour is %j and %j is stored', (chosen, brand, colour, stored) => {
  expect(standardColour(chosen, brand)).toBe(colour);
  expect(storedStandardColour(chosen, brand)).toBe(stored);
});

const row = (value_key: unknown) => ({ heading: 'Background', value: 'Standard', key: 'background', value_key });

// Both `key` and `value_key` have to match within the same row, and rows that aren't objects are
// skipped. A single row outside an array doesn't count.
it.each<[specifications: unknown, isStandard: boolean]>([
  [[row('motion'), row('standard')], true],
  [[null, { ...row('standard'), key: 'resolution' }, row(undefined), row(4)], false],
  [row('standard'), false],
  [undefined, false],
])('reads the look of %j', (specifications, isStandard) => expect(isStandardLook(specifications)).toBe(isStandard));

it('gives the Standard look its colour, any other the background of the song', () => {
  expect(lookBackground(true, '#AABBCC')).toEqual({ type: 'color', id: '#aabbcc' });
  expect([lookBackground(true, null), lookBackground(false, '#aabbcc')]).toEqual([null, null]);
});

// Ignoring case is for colours alone: file ids that differ in case are different backgrounds, and
// so are equal ids of different types.
it('compares colours whatever their case, and ids exactly', () => {
  expect(sameBackground({ type: 'color', id: '#AABBCC' }, standardLook('#aabbcc'))).toBe(true);
  expect(sameBackground({ type: 'video', id: 'File-1' }, { type: 'video', id: 'file-1' })).toBe(false);
  expect(sameBackground({ type: 'video', id: 'file-1' }, { type: 'stock', id: 'file-1' })).toBe(false);
  expect(isStandardBackground({ type: 'color', id: '#AABBCC' }, '#aabbcc')).toBe(true);
  expect(isStandardBackground({ type: 'color', id: '#aabbcc' }, null)).toBe(false);
  expect(isStandardBackground(null, '#aabbcc')).toBe(false);
});
