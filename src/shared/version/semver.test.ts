/*
 * Separates the lenient half of the version code, where parsing and comparing always give an
 * answer, from the strict validators that refuse odd input.
 */
import { expect, it } from 'vitest';
import { compare, compareWithPrerelease, gte, isValid, isValidWithPrerelease, lt, parse } from './semver';

// A segment without a leading number becomes 0, so "v1.2.3" starts with 0. An object without a
// prototype can't be turned into text, and still parses as `[0]`.
it.each([
  ['1.x.3', [1, 0, 3]],
  ['1..3', [1, 0, 3]],
  ['', [0]],
  [null, [0]],
  [Object.create(null), [0]],
  [' 1.2.3 ', [1, 2, 3]],
  ['1.2.3-beta', [1, 2, 3]],
  ['v1.2.3', [0, 2, 3]],
])('parses %o', (version, segments) => {
  expect(parse(version)).toEqual(segments);
});

// Missing segments count as 0, which makes "1.1" equal to "1.1.0".
it.each([
  ['1.0.10', '1.0.9', 1],
  ['1.1', '1.1.0', 0],
  ['1.1', '1.1.1', -1],
  ['2', '1.9.9', 1],
  ['1.2.3.1', '1.2.3', 1],
  ['1.x.3', '1.3.0', -1],
  ['1.2.3-beta', '1.2.3', 0],
  ['v1.2.3', '1.2.3', -1],
])('compares %s with %s', (a, b, order) => {
  expect([compare(a, b), gte(a, b), lt(a, b)]).toEqual([order, order >= 0, order < 0]);
});

// Two tagged versions with the same numbers tie, whatever their tags; a bare trailing hyphen is no
// tag.
it.each([
  ['1.0.31-beta2', '1.0.31', -1],
  ['1.0.31', '1.0.31-beta2', 1],
  ['1.0.31-beta2', '1.0.30', 1],
  ['1.0.31-beta1', '1.0.31-beta2', 0],
  ['1.0.31-', '1.0.31', 0],
])('orders %s and %s by their releases first', (a, b, order) => {
  expect(compareWithPrerelease(a, b)).toBe(order);
});

// The patterns are anchored and take ASCII digits only, so a trailing newline or Arabic digits
// fail.
it.each([
  ['1', true, true],
  ['1.2.3.4', true, true],
  ['01.2', true, true],
  ['1.0.31-rc.1', false, true],
  ['1.0.31-', false, false],
  ['1.0.31-a..b', false, false],
  ['v1.0.31-beta', false, false],
  ['1.2.3+7', false, false],
  ['1.2.3.4.5', false, false],
  [' 1.2.3', false, false],
  ['1.2.3\n', false, false],
  ['١.٢', false, false],
  ['', false, false],
  [null, false, false],
])('%o is valid: %s, as our own: %s', (version, plain, own) => {
  expect([isValid(version), isValidWithPrerelease(version)]).toEqual([plain, own]);
});
