/*
 * Tests the order of sections as it is dragged, listed and put back. Orders are written as short
 * strings, which `order` parses and `written` prints again, so each drag reads as a before and an
 * after. The later tests check the rows and lengths made from an order, and when Undo and Reset
 * are offered.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from '../../../../../../shared/songs/package/fixtures/full-band';
import type { SlotItem } from '../../../../../../shared/songs/slide/song-slot';
import { orderWaysBack } from '../ways-back';
import { afterDrag, type LetGo, LIST_END, PALETTE, PALETTE_PAD, padId, paletteSectionId } from './drags';
import { orderRows, paletteSections } from './section-rows';

/** "a b+ c": items named after their sections, b with a pad after it. */
const order = (text: string): SlotItem[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map((name) => ({ id: name.replace('+', ''), sectionId: name.replace('+', ''), padAfter: name.endsWith('+') }));

/**
 * The reverse of `order`; a null result, for a drag that changes nothing, comes out as undefined.
 */
const written = (items: readonly SlotItem[] | null) =>
  items?.map(({ id, padAfter }) => (padAfter ? `${id}+` : id)).join(' ');

/**
 * A section dragged in from the list. It gets the minted id X, so the result shows where it
 * landed.
 */
const NEW = paletteSectionId('new');

// `half` matters only for drags from the Sections list: over c in "a b c d", the lower half leaves
// three rows above and gives "a b c X d", the upper two and "a b X c d". A moved row takes its pad
// along. `fixed` counts the locked rows at the top: a new section let go over a with 2 fixed lands
// after b, and moving or removing a locked row gives null.
it.each<[items: string, dragged: string, over: string, half: 'upper' | 'lower', after: string | null, fixed?: number]>([
  ['a b c d', NEW, 'c', 'lower', 'a b c X d'],
  ['a b c d', NEW, 'c', 'upper', 'a b X c d'],
  ['a b+ c', NEW, padId('b'), 'upper', 'a b+ X c'],
  ['a b', NEW, LIST_END, 'upper', 'a b X'],
  ['', NEW, LIST_END, 'upper', 'X'],
  ['a b', NEW, PALETTE, 'upper', null],
  ['a b c', NEW, 'a', 'upper', 'a b X c', 2],

  ['a b c', PALETTE_PAD, 'a', 'upper', null],
  ['a b c', PALETTE_PAD, 'a', 'lower', 'a+ b c'],
  ['a b+ c', PALETTE_PAD, padId('b'), 'lower', null],
  ['a b+ c', PALETTE_PAD, 'b', 'lower', null],
  ['a b c', PALETTE_PAD, 'b', 'lower', null, 2],

  ['a b+ c', 'b', 'a', 'upper', 'b+ a c'],
  ['a b+ c', 'b', 'c', 'upper', 'a c b+'],
  ['a b+ c', 'a', padId('b'), 'upper', 'b+ a c'],
  ['a b+ c', 'b', 'b', 'lower', null],
  ['a b+ c', 'b', padId('b'), 'lower', null],
  ['a b c', 'a', LIST_END, 'upper', 'b c a'],
  ['a b c d', 'd', 'a', 'upper', 'a b d c', 2],
  ['a b c d', 'a', 'd', 'upper', null, 2],
  ['a b+ c', 'b', PALETTE, 'upper', 'a c'],
  ['a b+ c', 'b', PALETTE, 'upper', null, 2],

  ['a b+ c', padId('b'), 'c', 'upper', 'a b c+'],
  ['a b+ c', padId('b'), 'b', 'upper', 'a+ b c'],
  ['a+ b+ c', padId('b'), 'b', 'upper', null],
  ['a b+ c', padId('b'), 'a', 'upper', null],
  ['a b+ c', padId('b'), PALETTE, 'upper', 'a b c'],
  ['a b+ c', padId('b'), PALETTE, 'upper', null, 2],
  ['a b', 'a', 'gone', 'upper', null],
])('in "%s", %s let go over %s (%s half) gives %s', (items, dragged, over, half, after, fixed = 0) => {
  const letGo: LetGo = { dragged, over, onLowerHalf: half === 'lower' };
  expect(written(afterDrag(order(items), fixed, letGo, () => 'X'))).toBe(after ?? undefined);
});

it('lists what can be played, and what an order plays', () => {
  const ids = paletteSections(fullBandSong).map(({ sectionId }) => sectionId);
  expect(ids).toEqual(['intro', 'verse-1', 'chorus', 'tag', 'end']);
  // A section that the song lacks keeps its row and its number, with its id as the label and no
  // length. The rows add up to 18 seconds, and the total is 22.
  const { rows, durationSec } = orderRows(fullBandSong, order('chorus gone intro'), null);
  expect(rows.map(({ number, label, firstLine, durationSec: length }) => [number, label, firstLine, length])).toEqual([
    [1, 'Chorus', 'We will honour you with singing', 10],
    [2, 'gone', null, 0],
    [3, 'Intro', null, 8],
  ]);
  // The last section plays on for two bars.
  expect(durationSec).toBe(22);
});

// Undo leads back to the order as opened, Reset to the recorded one. Each is offered only when it
// would change something, and when both would lead to the same order only Reset is. A pad more
// counts as a difference.
it.each([
  ['as it opened', 'a b', 'a b', 'a b c', 'reset'],
  ['moved', 'b a', 'a b', 'a b c', 'undo reset'],
  ['moved from the recording', 'b a', 'a b', 'a b', 'reset'],
  ['back to the recording', 'a b c', 'a b', 'a b c', 'undo'],
  ['a pad more', 'a+ b', 'a b', 'a b', 'reset'],
])('offers the ways back of an order %s', (_what, now, opened, recorded, offered) => {
  // Put back by Reset, an order has other ids.
  const renamed = order(now).map((item) => ({ ...item, id: `again ${item.id}` }));
  const { undo, reset } = orderWaysBack(renamed, order(opened), order(recorded));
  expect([undo && 'undo', reset && 'reset'].filter(Boolean).join(' ')).toBe(offered);
});
