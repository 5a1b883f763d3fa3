/*
 * Pins how stored look values become drawable ones: faces and fits must match a listed word
 * exactly, sizes are clamped, and what cannot be used gives way to a default.
 */
import { expect, it } from 'vitest';
import {
  resolveImageFit,
  resolveTextFontFamily,
  resolveTextFontSize,
  TEXT_FONT_FAMILIES,
  textFontSizeInBox,
} from './appearance';

it('draws only the six faces, spelled exactly', () => {
  for (const family of TEXT_FONT_FAMILIES) expect(resolveTextFontFamily(family)).toBe(family);
  // 'Inter;color:red' would smuggle a second declaration into an inline style if it were passed
  // on.
  for (const other of ['georgia', ' Georgia', 'Comic Sans MS', 'Inter;color:red', undefined, null, 5]) {
    expect(resolveTextFontFamily(other)).toBe('Inter');
  }
});

// Unset comes before clamping: 0 gives the default 64, not the minimum 12, while -5 is a real size
// and is raised to 12.
it.each([
  [64, 64],
  [12, 12],
  [200, 200],
  [11, 12],
  [201, 200],
  [13.5, 13.5],
  [-5, 12],
  ['48', 48],
  [' 48 ', 48],
  ['48px', 64],
  ['large', 64],
  ['', 64],
  [0, 64],
  [null, 64],
  [undefined, 64],
  [false, 64],
  [true, 12],
  [{}, 64],
  [Number.NaN, 64],
  [Number.POSITIVE_INFINITY, 200],
  [Number.NEGATIVE_INFINITY, 12],
])('draws the stored size %j at %d', (stored, drawn) => expect(resolveTextFontSize(stored)).toBe(drawn));

// Sizes are shares of a 1920-pixel frame: 64 / 1920 × 100 gives 3.333.
it('draws a size as the same share of every box', () => {
  expect([64, 200, 48, 12].map(textFontSizeInBox)).toEqual(['3.333cqw', '10.417cqw', '2.500cqw', '0.625cqw']);
});

it('fits a picture only as one of the three fits', () => {
  expect(resolveImageFit('cover')).toBe('cover');
  expect(resolveImageFit('fill', null)).toBe('fill');
  for (const other of ['Cover', ' cover', 'none', undefined, null, 1]) {
    expect(resolveImageFit(other)).toBe('contain');
    expect(resolveImageFit(other, 'cover')).toBe('cover');
    expect(resolveImageFit(other, null)).toBeNull();
  }
});
