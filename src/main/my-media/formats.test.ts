/*
 * Pins down which endings are taken as which kind, which first bytes fit an ending, and what the
 * dialogs and refusals say.
 */
import { expect, it } from 'vitest';
import { extensionOf } from '../../shared/files/names/path-names';
import { dialogFilters, extensionsByType, matchesMagicBytes, mediaTypeFor, RELINK_REFUSALS } from './formats';

// A leading dot starts no ending, nor does a dot in a folder's name or one with nothing after it.
// `mkv` is read as an ending but isn't accepted, hence null.
it.each([
  ['/home/PHOTO.JPG', 'jpg', 'image'],
  ['C:\\Media\\clip.MKV', 'mkv', null],
  ['/usb/back\\.Slash\n.jpg', 'jpg', 'image'],
  ['/home/.mp4', '', null],
  ['/home/a.b/song', '', null],
  ['film.', '', null],
])('%s ends in "%s", which is %s', (path, extension, mediaType) => {
  expect([extensionOf(path), mediaTypeFor(extensionOf(path))]).toEqual([extension, mediaType]);
});

// The second byte decides for bare audio frames: `mp3` needs at least 0xe0, so 0xcb fails, and
// `aac` at least 0xf0, so 0xe1 fails.
it.each([
  ['jpg', '\xff\xd8\xff\xe0', true],
  ['JPEG', '\x89PNG', false],
  ['png', '\x89PNG', true],
  ['gif', 'GIF89a', true],
  ['wav', 'RIFF????none', true],
  ['webp', 'RIFF????WAVE', false],
  ['webp', 'RIFF????WEBP', true],
  ['mov', '\0\0\0\x08wide', true],
  ['mp4', '\0\0\0\x20ftypisom', true],
  ['m4a', '\0\0\0\x20moov', false],
  ['mp3', 'ID3', true],
  ['mp3', '\xff\xfb', true],
  ['mp3', '\xff\xcb', false],
  ['aac', '\xff\xf1', true],
  ['aac', '\xff\xe1', false],
])('%s that begins with %j: %s', (extension, begins, isIt) => {
  // Latin-1 turns each character into one byte, so `\xff` stays 0xff; UTF-8 would make two of it.
  expect(matchesMagicBytes(extension, Buffer.from(begins.padEnd(12, '\0'), 'latin1'))).toBe(isIt);
});

it('what it hands out is the caller’s own, and dialogs ask for everything first', () => {
  extensionsByType().video.push('avi');
  expect(extensionsByType().video).toEqual(['mp4', 'mov']);
  expect(dialogFilters().map(({ name, extensions }) => [name, extensions.length])).toEqual([
    ['Media Files', 11],
    ['Video', 2],
    ['Audio', 4],
    ['Images', 5],
  ]);
  expect([RELINK_REFUSALS.wrongKind('audio'), RELINK_REFUSALS.wrongKind('video')]).toEqual([
    'Choose an audio file',
    'Choose a video file',
  ]);
});
