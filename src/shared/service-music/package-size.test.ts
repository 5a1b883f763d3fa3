/*
 * Checks the adding up of file sizes and their wording in MB and GB.
 */
import { expect, it } from 'vitest';
import { formatBytes, totalBytes } from './package-size';

it('adds up sizes given as numbers or text', () => {
  expect(totalBytes([{ file_size: 5_000_000 }, { file_size: '3000000' }, {}, { file_size: 'large' }])).toBe(8_000_000);
  expect(totalBytes(null)).toBe(0);
});

// The GB branch starts at exactly 1,000,000,000, so 999,500,000 still rounds to "1000 MB". For
// 1,150,000,000 the count of tenths is 11.5, rounded to 12 and written "1.2 GB".
it.each([
  [0, '0 MB'],
  [1, '1 MB'],
  [999_999, '1 MB'],
  [1_499_999, '1 MB'],
  [1_500_000, '2 MB'],
  [999_499_999, '999 MB'],
  [999_500_000, '1000 MB'],
  [999_999_999, '1000 MB'],
  [1_000_000_000, '1 GB'],
  [1_150_000_000, '1.2 GB'],
  [1_250_000_000, '1.3 GB'],
  [2_000_000_000, '2 GB'],
  ['1500000', '2 MB'],
  ['large', '0 MB'],
])('writes %j bytes as %s', (bytes, text) => expect(formatBytes(bytes)).toBe(text));
