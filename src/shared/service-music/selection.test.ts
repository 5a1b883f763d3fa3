/*
 * Checks how a stored service-music selection is read, and how its id, label and picture path are
 * built from it. A complete, known selection comes through unchanged; a damaged one falls back
 * field by field, while a separate check still tells whether its theme was known. The same stored
 * values are then read from inside a bed, which must give the same answers.
 */
import { expect, it } from 'vitest';
import {
  artworkImage,
  isRecognisedPool,
  isRecognisedSelection,
  normaliseSelection,
  packageId,
  packageLabel,
  poolFromBedConfig,
} from './selection';

// The label departs from the stored theme: "reflective" reads Slow and "ambient" reads Reflective.
// Piano changes the id and label but never the picture.
it.each([
  ['all', false, false, 'service_music_all', 'All', 'all'],
  ['all', false, true, 'service_music_all_piano', 'All Piano', 'all'],
  ['all', true, false, 'service_music_all_christmas', 'All Christmas', 'all-christmas'],
  ['all', true, true, 'service_music_all_christmas_piano', 'All Christmas Piano', 'all-christmas'],
  ['upbeat', false, true, 'service_music_upbeat_piano', 'Upbeat Piano', 'upbeat'],
  [
    'reflective',
    true,
    true,
    'service_music_reflective_christmas_piano',
    'Slow Christmas Piano',
    'reflective-christmas',
  ],
  ['ambient', false, false, 'service_music_ambient', 'Reflective', 'ambient'],
])('names the package %s, Christmas %j, piano %j', (theme, christmas, piano, id, label, artwork) => {
  const selection = { theme, christmas, piano };
  expect(normaliseSelection(selection)).toEqual(selection);
  expect([packageId(selection), packageLabel(selection)]).toEqual([id, label]);
  expect(artworkImage(selection)).toBe(`service-music/${artwork}.jpg`);
});

// Themes match exactly, so "All" is unknown. With 'true' and 1, upbeat keeps its theme but loses
// both toggles, since only the boolean true sets one.
it.each([
  [{ theme: 'ambient', piano: true, christmas: true }, { theme: 'ambient', piano: false, christmas: false }, true],
  [{ theme: 'slow', piano: true }, { theme: 'all', piano: true, christmas: false }, false],
  [{ theme: 'All' }, { theme: 'all', piano: false, christmas: false }, false],
  [{ theme: 'constructor' }, { theme: 'all', piano: false, christmas: false }, false],
  [{ theme: 'upbeat', christmas: 'true', piano: 1 }, { theme: 'upbeat', piano: false, christmas: false }, true],
  [undefined, { theme: 'all', piano: false, christmas: false }, false],
])('reads the stored selection %j as %j; recognised: %j', (stored, selection, recognised) => {
  expect(normaliseSelection(stored)).toStrictEqual(selection);
  expect(isRecognisedSelection(stored)).toBe(recognised);
  expect(poolFromBedConfig({ source: 'stock_pool', pool: stored })).toEqual(selection);
  expect(isRecognisedPool({ source: 'stock_pool', pool: stored })).toBe(recognised);
});

// Both themes are valid here, so the source alone rules these beds out.
it.each([[{ source: 'file', pool: { theme: 'all' } }], [{ source: 'pool', pool: { theme: 'all' } }], [null]])(
  'finds no package in the bed %j',
  (bed) => {
    expect(poolFromBedConfig(bed)).toBeNull();
    expect(isRecognisedPool(bed)).toBe(false);
  },
);
