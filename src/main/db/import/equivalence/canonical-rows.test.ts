/*
 * Pins down which cells count as stored alike, by comparing checksums of whole rows instead of
 * calling the normalisers one by one. A last test fixes the exact text that is hashed and its
 * independence of row order.
 */
import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { canonicaliser, fingerprintOf } from './canonical-rows';

const columns = { id: 'text', name: 'text', flag: 'flag', count: 'integer', real: 'real', time: 'datetime' } as const;
/**
 * A row names just the columns that matter to a case; the others are undefined and end up as null.
 */
const checksum = (...rows: Record<string, unknown>[]) => {
  const lists = rows.map((row) => Object.keys(columns).map((column) => row[column]));
  return fingerprintOf('table', lists.map(canonicaliser(columns))).checksum;
};

it.each([
  ['flag', 2, 1],
  ['flag', '0', 0],
  ['flag', '', 0],
  ['flag', 'Infinity', null],
  ['real', ' 1.50', 1.5],
  ['real', '0x10', 16],
  ['real', 0.30000000000000004, 0.3],
  ['real', -1e-9, 0],
  ['real', Number.POSITIVE_INFINITY, null],
  ['time', '2024-03-01 09:15:00', 1_709_284_500],
  ['time', '2024-03-01T09:15:00.999Z', 1_709_284_500],
  ['time', '1709284500', 1_709_284_500],
  ['count', ' 12', 12],
  ['name', 12, '12'],
  ['name', Buffer.from('é'), 'c3a9'],
  ['name', undefined, null],
])('%s: %o is %o', (column, left, right) => {
  expect(checksum({ [column]: left })).toBe(checksum({ [column]: right }));
});

// Near misses: a blank text isn't zero, a difference in the sixth decimal place counts, and a text
// that merely contains a number or a time stays a text.
it.each([
  ['flag', 0, null],
  ['real', ' ', 0],
  ['real', 0.300001, 0.3],
  ['time', 'on 2024-03-01 09:15:00', 1_709_284_500],
  ['count', '12 or so', 12],
  ['name', '12.0', 12],
  ['name', '', null],
])('%s: %o is not %o', (column, left, right) => {
  expect(checksum({ [column]: left })).not.toBe(checksum({ [column]: right }));
});

it('does not depend on the order of rows', () => {
  // By code units.
  const ordered = ['10', '2', 'B', 'a', 'ä', '\u{1F600}', '\uFF01', null].map((id) => ({ id, name: 'x' }));
  // The null id comes last because its line goes on with `n`, which sorts after a quotation mark.
  // The emoji precedes U+FF01, as its first code unit is D83D.
  const none = { real: null, time: null };
  const texts = ordered.map(({ id }) => `${JSON.stringify({ count: null, flag: null, id, name: 'x', ...none })}\n`);
  expect(checksum(...ordered)).toBe(sha256(`table\n8\n${texts.join('')}`));
  expect(checksum(...ordered.toReversed())).toBe(checksum(...ordered));
});

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');
