/*
 * Checks that well-typed fields come through as given, mistyped ones become null or false, and
 * input without a usable file id yields no item.
 */
import { expect, it } from 'vitest';
import { parseLibraryMediaItem } from './library-media-item';

it('reads an item to play, field by field', () => {
  const whole = { fileId: 'film', title: '', mediaType: 'video', reportPlayback: true, fileDurationSeconds: 12 };
  expect(parseLibraryMediaItem(whole)).toMatchObject(whole);
  // The text 'yes' is truthy, yet only the boolean true turns reporting on.
  const odd = { fileId: 'film', title: 7, reportPlayback: 'yes', fileDurationSeconds: '12', more: 1 };
  const read = parseLibraryMediaItem(odd);
  expect(read).toMatchObject({ title: null, reportPlayback: false, fileDurationSeconds: null });
  expect(read).not.toHaveProperty('more');
  expect([undefined, {}, { fileId: '' }, { fileId: 7 }].map(parseLibraryMediaItem)).toEqual([null, null, null, null]);
});
