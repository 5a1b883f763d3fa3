import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { fingerprintOf } from './canonical-rows';

const compared = {
  columns: ['id', 'name', 'flag', 'real', 'time'],
  key: ['id', 'name'],
  flags: ['flag'],
  reals: ['real'],
  datetimes: ['time'],
};
const checksum = (...rows: Record<string, unknown>[]) => {
  const lists = rows.map((row) => compared.columns.map((column) => row[column]));
  return fingerprintOf('table', lists, compared).checksum;
};

it.each([
  ['flag', 2, 1],
  ['flag', '0', 0],
  ['flag', '', 0],
  ['real', ' 1.50', 1.5],
  ['real', '0x10', 16],
  ['real', 0.30000000000000004, 0.3],
  ['real', -1e-9, 0],
  ['real', Number.POSITIVE_INFINITY, null],
  ['time', '2024-03-01 09:15:00', 1_709_284_500],
  ['time', '2024-03-01T09:15:00.999Z', 1_709_284_500],
  ['name', Buffer.from('é'), 'c3a9'],
  ['name', undefined, null],
])('%s: %o is %o', (column, left, right) => {
  expect(checksum({ [column]: left })).toBe(checksum({ [column]: right }));
});

it.each([
  ['flag', 0, null],
  ['real', ' ', 0],
  ['real', 0.300001, 0.3],
  ['time', 'on 2024-03-01 09:15:00', 1_709_284_500],
  ['name', '12', 12],
  ['name', '', null],
])('%s: %o is not %o', (column, left, right) => {
  expect(checksum({ [column]: left })).not.toBe(checksum({ [column]: right }));
});

it('does not depend on the order of rows', () => {
  // Null, numbers by value, texts by their code units.
  const ordered = [null, 2, 10, 'B', 'a', 'ä', '\u{1F600}', '\uFF01'].map((id) => ({ id, name: 'x' }));
  const texts = ordered.map(({ id }) => `${JSON.stringify({ flag: null, id, name: 'x', real: null, time: null })}\n`);
  expect(checksum(...ordered)).toBe(sha256(`table\n8\n${texts.join('')}`));
  expect(checksum(...ordered.toReversed())).toBe(checksum(...ordered));
});

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');
