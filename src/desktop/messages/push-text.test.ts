/*
 * Checks that a push whose frozen parts were put into text separately decodes to the same payload
 * as one encoded whole, and that the text of a frozen part is reused. The first test tries random
 * mixtures of frozen and changing parts, the second counts reads through a getter.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { decodeMessage } from '../wire/message';
import { pushText } from './push-text';

test('a payload arrives as it was, whichever of its parts are frozen', () => {
  const part = fc.oneof(
    fc.constantFrom(Number.POSITIVE_INFINITY, undefined, null, 'text'),
    fc.array(fc.oneof(fc.string(), fc.constant(Number.NaN))),
    fc.dictionary(
      fc.string(),
      fc.oneof(fc.integer(), fc.constant(Number.NaN), fc.array(fc.dictionary(fc.string(), fc.string()))),
    ),
  );
  const payload = fc.dictionary(fc.string(), fc.tuple(part, fc.boolean()));
  fc.assert(
    fc.property(payload, (parts) => {
      const state = Object.fromEntries(
        Object.entries(parts).map(([key, [value, isFrozen]]) => [key, isFrozen ? Object.freeze(value) : value]),
      );
      const expected = ['push', 'state', state];
      expect(decodeMessage(pushText('state', state))).toEqual(expected);
      // The second time, the text of the frozen objects comes from the cache that the line above
      // filled.
      expect(decodeMessage(pushText('state', state))).toEqual(expected);
    }),
  );
});

test('a frozen part is put into text once', () => {
  let read = 0;
  const slide = Object.freeze({
    get title() {
      read += 1;
      return 'Welcome';
    },
  });
  const told = [1, 2, 3].map((second) => decodeMessage(pushText('state', { second, slide }))[2]);
  expect(told).toEqual([1, 2, 3].map((second) => ({ second, slide: { title: 'Welcome' } })));
  // Three pushes without a cache would read the title at least three times; one encoding may read
  // it more than once.
  expect(read).toBeLessThanOrEqual(2);
});
