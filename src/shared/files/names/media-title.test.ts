/*
 * Checks how a typed title is cleaned for storage, and when a pulled one may replace it.
 */
import { expect, it } from 'vitest';
import { adoptedMediaTitle, storedMediaTitle } from './media-title';

// The limit counts code points, so 200 notes of two UTF-16 units each fit. After 199 letters the
// cut keeps the space, which the second trim removes.
it.each<[string, string | null, string | null]>([
  ['\t Hymn \u00a0', null, 'Hymn'],
  ['  ', null, null],
  ['\r\n\t', 'a.mp4', null],
  [' a.mp4 ', 'a.mp4', null],
  ['A.mp4', 'a.mp4', 'A.mp4'],
  ['First\r\nSecond', null, 'First Second'],
  ['a'.repeat(250), null, 'a'.repeat(200)],
  [`${'a'.repeat(199)} bcd`, null, 'a'.repeat(199)],
  ['\u{1F3B5}'.repeat(201), null, '\u{1F3B5}'.repeat(200)],
])('a typed title %j for %s is stored as %j', (typed, filename, stored) => {
  expect(storedMediaTitle(typed, filename)).toBe(stored);
});

it('a pulled title replaces an earlier pulled one, never what was set or cleared here', () => {
  const pulled = { title: 'Old', setHere: false };
  // A blank pulled title clears the old one; undefined is no string and leaves it.
  expect([' New ', 'a.mp4', undefined].map((title) => adoptedMediaTitle(pulled, title, 'a.mp4'))).toEqual([
    'New',
    null,
    'Old',
  ]);
  expect(adoptedMediaTitle({ title: null, setHere: true }, 'New', 'a.mp4')).toBeNull();
});
