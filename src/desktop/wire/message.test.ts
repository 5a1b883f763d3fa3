/*
 * Checks that messages survive the trip through text, including the values JSON can't carry, and
 * that decoding a hostile path leaves shared prototypes alone.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { decodeMessage, encodeMessage, type Message } from './message';

const crossed = (message: Message) => decodeMessage(encodeMessage(message));

test('every value comes back as it was', () => {
  const value = fc.letrec((tie) => ({
    value: fc.oneof(
      { maxDepth: 4 },
      fc.double(),
      fc.constantFrom(Infinity, -Infinity, NaN, -0, undefined, null, true),
      fc.string(),
      fc.uint8Array(),
      fc.array(tie('value')),
      fc.dictionary(fc.string(), tie('value')),
    ),
  })).value;
  fc.assert(
    fc.property(fc.array(value), (message) => {
      // An absent property and one that holds nothing are the same to a reader.
      expect(crossed(message)).toEqual(message);
    }),
  );
});

test('absent and null stay different', () => {
  // JSON turns the list's `undefined` into null, so a special at path `[0, 0]` puts it back. The
  // record's absent property is simply dropped.
  const [list, record] = crossed([[undefined, null], { absent: undefined, empty: null }]);
  expect(list).toStrictEqual([undefined, null]);
  expect(record).toStrictEqual({ empty: null });
});

test('a message without specials is plain JSON', () => {
  expect(encodeMessage(['push', 'state', { a: 1 }])).toBe('["push","state",{"a":1}]');
});

test('a forged list of specials reaches no prototype', () => {
  // Neither `__proto__` on the record nor `constructor` on the list is an own property, so both
  // paths end before anything is written.
  decodeMessage(
    '{"specials":[["NaN",[0,"__proto__","polluted"]],["NaN",["constructor","prototype","polluted"]]],"message":[{}]}',
  );
  expect(Reflect.get({}, 'polluted')).toBeUndefined();
});
