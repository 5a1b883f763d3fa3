/*
 * Checks the swatch table and the names looked up in it: letter case does not matter, but the text
 * must otherwise match a stored colour in full.
 */
import { expect, it } from 'vitest';
import { backgroundColourTitle, COLOR_PRESETS, presetName } from './colour-presets';

it('offers twelve different colours in the form slides store', () => {
  expect(new Set(COLOR_PRESETS.map(({ color }) => color)).size).toBe(12);
  for (const { color, name } of COLOR_PRESETS) {
    expect(color).toMatch(/^#[0-9A-F]{6}$/);
    expect(presetName(color.toLowerCase())).toBe(name);
  }
});

it.each([['#123456'], ['1A1A2E'], [' #1A1A2E'], ['#1A1A2EFF'], ['Midnight'], [''], [null], [undefined], [0]])(
  'has no name for %j',
  (hex) => expect(presetName(hex)).toBeNull(),
);

// A colour without a preset keeps its stored spelling in the title, so '#abcdef' is not put in
// capitals.
it.each([
  ['#1a1a2e', 'Background: Midnight'],
  ['#abcdef', 'Background: #abcdef'],
  ['', 'Background'],
  [null, 'Background'],
  [5, 'Background'],
])('titles a slide of colour %j "%s"', (hex, title) => expect(backgroundColourTitle(hex)).toBe(title));

// The fallback replaces the whole title, without the 'Background: ' prefix.
it("takes the caller's word for a slide without a colour", () => {
  expect(backgroundColourTitle(null, 'Untitled')).toBe('Untitled');
  expect(backgroundColourTitle('#000000', 'Untitled')).toBe('Background: Black');
});
