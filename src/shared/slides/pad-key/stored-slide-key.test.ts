/*
 * Checks the same questions for slides as stored, where members may be missing, damaged or of the
 * wrong type. The kind of a slide decides first whether it can have a key; then a slideshow lends
 * its bed's key, and other slides read their own key and offset.
 */
import { expect, it } from 'vitest';
import {
  bindsPadKeyAtRuntime,
  isKeylessByType,
  isStaticSlide,
  padKeyOffset,
  padOriginalKey,
  type SlideKeyRow,
  slideshowBedKey,
  storedSlideshowBed,
} from './stored-slide-key';

/**
 * `more` is spread last so that a case can override the slide type and still keep the settings.
 */
const slideshow = (audio: unknown, more: SlideKeyRow = {}): SlideKeyRow => ({
  slide_type: 'group',
  group_config: JSON.stringify({ background: { audio } }),
  ...more,
});

it.each<[string, SlideKeyRow, { keyless: boolean; still: boolean }]>([
  ['a song', { slide_type: 'song' }, { keyless: false, still: false }],
  ['a video', { slide_type: 'media', media_type: 'video' }, { keyless: false, still: false }],
  ['a picture', { slide_type: 'media', media_type: 'image' }, { keyless: true, still: true }],
  ['a colour', { slide_type: 'background' }, { keyless: true, still: true }],
  ['a slideshow', { slide_type: 'group', media_type: 'image' }, { keyless: true, still: false }],
  ['a video in a slideshow', { media_type: 'video', group_id: 'entry' }, { keyless: true, still: false }],
])('tells by the kind of %s whether it can have a key', (_, row, { keyless, still }) => {
  // The stored key must make no difference: a picture with a 'C' in its row is still keyless.
  const keyed = { ...row, music_key: 'C' };
  expect(isKeylessByType(keyed)).toBe(keyless);
  expect(isStaticSlide(keyed)).toBe(still);
});

// Any package binds at runtime here, even with an unknown theme or no selection, unlike a queued
// package whose `pool` is null. Settings that can't be read name no package, so the key in
// `bed_key` is still lent.
it.each<[string, SlideKeyRow | null, { atRuntime: boolean; bedKey: string | null }]>([
  ['a known package', slideshow({ source: 'stock_pool', pool: { theme: 'all' } }), { atRuntime: true, bedKey: null }],
  ['an unknown package', slideshow({ source: 'stock_pool', pool: { theme: 'x' } }), { atRuntime: true, bedKey: null }],
  ['a package without selection', slideshow({ source: 'stock_pool' }), { atRuntime: true, bedKey: null }],
  ['one file', slideshow({ file_id: 'f' }), { atRuntime: false, bedKey: 'D' }],
  ['settings already read', { slide_type: 'group', group_config: {} }, { atRuntime: false, bedKey: 'D' }],
  ['settings that are no JSON', { slide_type: 'group', group_config: '{' }, { atRuntime: false, bedKey: 'D' }],
  ['no slideshow', slideshow({ source: 'stock_pool' }, { slide_type: 'song' }), { atRuntime: false, bedKey: null }],
])('finds the key that the bed lends: %s', (_, row, { atRuntime, bedKey }) => {
  expect(bindsPadKeyAtRuntime(row)).toBe(atRuntime);
  // The row's own 'C' is there to show that a slideshow never lends it.
  expect(slideshowBedKey({ ...row, bed_key: 'D', music_key: 'C' })).toBe(bedKey);
  expect(slideshowBedKey({ ...row, bed_key: '', music_key: 'C' })).toBeNull();
});

it('hands out the bed as stored', () => {
  const bed = { source: 'stock_pool', pool: { theme: 'x' }, later: [1] };
  expect(storedSlideshowBed(slideshow(bed))).toEqual(bed);
  // The bed isn't checked for its shape; callers get whatever was stored.
  expect(storedSlideshowBed(slideshow(5))).toBe(5);
  expect(storedSlideshowBed({ slide_type: 'group', group_config: { background: [] } })).toBeNull();
});

// An empty `music_key` counts as missing and falls through to the catalogue's key. A song reads
// its key from `song` alone, so the 'C' in its row isn't used even when there is no song.
it.each<[SlideKeyRow, string | null]>([
  [{ music_key: 'C', stock_key: 'D' }, 'C'],
  [{ music_key: '', stock_key: 'D' }, 'D'],
  [{ stock_key: 'D' }, 'D'],
  [{ stock_key: '' }, null],
  [{ slide_type: 'song', music_key: 'C', song: { key: 'F' } }, 'F'],
  [{ slide_type: 'song', music_key: 'C', song: null }, null],
])('the key of %j is %j', (row, key) => expect(padOriginalKey(row)).toBe(key));

// Fractions are cut towards zero, so -2.7 gives -2. Cutting -0.4 gives -0, which `toBe` tells
// apart from 0, so this case fails if the code stops turning it into 0.
it.each<[SlideKeyRow, number]>([
  [{ key_offset: 2.7 }, 2],
  [{ key_offset: -2.7 }, -2],
  [{ key_offset: -0.4 }, 0],
  [{ key_offset: '3' }, 3],
  [{ key_offset: 'up' }, 0],
  [{ key_offset: null }, 0],
  [{ slide_type: 'song', key_offset: 5, song: { keyOffset: -1 } }, -1],
  [{ slide_type: 'song', key_offset: 5 }, 0],
])('%j is transposed by %j', (row, offset) => expect(padKeyOffset(row)).toBe(offset));

it('has no key without a row', () => {
  // A missing row is keyless, so a caller that asks this first never goes on to look for a key.
  expect(isKeylessByType(null)).toBe(true);
  expect([storedSlideshowBed(null), slideshowBedKey(undefined), padOriginalKey(null)]).toEqual([null, null, null]);
  expect(bindsPadKeyAtRuntime(undefined)).toBe(false);
  expect(padKeyOffset(null)).toBe(0);
});
