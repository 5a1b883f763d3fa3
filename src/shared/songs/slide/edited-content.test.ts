/*
 * Checks that an edit comes out in the form a song slide stores, with out-of-range values
 * adjusted, and that an edit whose arrangement can't be read throws.
 */
import { expect, it } from 'vitest';
import { arrangementContentOf } from './edited-content';

const id = '0F1E2D3C-4B5A-4978-8695-A4B3C2D1E0F0';
const arrangement = { items: [{ id, sectionId: 'verse', padAfter: true }], groups: {}, stems: {}, master: 1 };

it('holds an edit to what a song slide can store', () => {
  // Each value breaks a different rule: the key is clamped to 2, the tempo is cut to -12 and then
  // clamped to -10, while a capo or page size that isn't offered falls back to none.
  const edit = {
    arrangement,
    background: { id: 'hills' },
    keyOffset: 5,
    tempoPercent: -12.7,
    capoFret: 9,
    lyrics: { linesPerPage: 3, chords: 'corner' },
  };
  expect(arrangementContentOf(edit)).toEqual({
    arrangement,
    background: { type: 'stock', id: 'hills' },
    keyOffset: 2,
    tempoPercent: -10,
    capoFret: 0,
    lyrics: { linesPerPage: null, chords: 'corner', musiciansView: null },
  });
  expect(arrangementContentOf({ arrangement })).toMatchObject({ background: null, keyOffset: 0, tempoPercent: 0 });
});

it.each([
  undefined,
  {},
  { arrangement: { ...arrangement, master: Number.NaN } },
  { arrangement: { ...arrangement, items: [{ id: 'first', sectionId: 'verse' }] } },
])('refuses %j', (edit) => expect(() => arrangementContentOf(edit)).toThrow('unreadable song edit'));
