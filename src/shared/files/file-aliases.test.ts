/*
 * Checks where an id ends up after chains, circles and unusable maps.
 */
import { expect, test } from 'vitest';
import { resolveAliasId } from './file-aliases';

// In the circle of two, the even limit of ten hops lands back on a.
test.each([
  [{ a: 'b', b: 'c' }, 'c'],
  [{ a: 'a' }, 'a'],
  [{ a: '' }, 'a'],
  [{ a: 7 }, 'a'],
  [null, 'a'],
  [['b'], 'a'],
  // A circle ends somewhere on it.
  [{ a: 'b', b: 'a' }, 'a'],
])('%j leads from a to %s', (aliases, end) => expect(resolveAliasId(aliases, 'a')).toBe(end));

test('what every object inherits is no replacement', () => {
  expect(resolveAliasId({}, 'constructor')).toBe('constructor');
});
