/*
 * Checks what a tap makes of the playing order and what the strip reads from an order. Orders are
 * written as strings of one-letter ids, a small letter being a copy of its capital: in AaBCD the
 * second item plays A again. The base is ABCD, while the order and the index sounding in it vary
 * by row.
 */
import { describe, expect, it } from 'vitest';
import { mintCopies, orderOf, written } from './fixtures/orders';
import { isChanged, isRepeat, nextId, soundingIndex } from './strip-order';
import { padIsNext, tappedOrder } from './strip-taps';

const base = orderOf('ABCD').items;

function tap(itemId: string, order: string, sounding: number, holdingPad = false) {
  return tappedOrder(itemId, base, { ...orderOf(order), sounding, holdingPad }, mintCopies());
}

describe('a tap', () => {
  // A tap keeps the order up to the sounding item and appends the base from the tapped block,
  // copying what is already there: A tapped while C sounds keeps ABC and adds ABCD, giving
  // ABCabcD. A tap on a changed next block restarts from the block after the sounding one, so C
  // over ACD gives A, then BCD.
  it.each<[what: string, itemId: string, order: string, sounding: number, becomes: string | null]>([
    ['on the next block', 'B', 'ABCD', 0, null],
    ['on a later block skips to it', 'C', 'ABCD', 0, 'ACD'],
    ['on the sounding block repeats it', 'A', 'ABCD', 0, 'AaBCD'],
    ['on the repeat takes it back', 'A', 'AaBCD', 0, 'ABCD'],
    ['on the skipped-to block takes the skip back', 'C', 'ACD', 0, 'ABCD'],
    ['on an earlier block goes back to it', 'A', 'ABCD', 2, 'ABCabcD'],
    ['on the last block, sounding', 'D', 'ABCD', 3, 'ABCDd'],
    ['on the first while the last sounds', 'A', 'ABCD', 3, 'ABCDabcd'],
    ['on the block after a sounding copy', 'B', 'AaBCD', 1, null],
    ['on a block that the slide lacks', 'X', 'ABCD', 0, null],
    ['while nothing sounds', 'C', 'ABCD', 4, null],
  ])('%s: %s over %s at %i', (_what, itemId, order, sounding, becomes) => {
    const tapped = tap(itemId, order, sounding);
    expect(tapped && written(tapped)).toBe(becomes);
  });

  // While the pad holds, a tap on the next block gives null even where a skip put it there, as D
  // in ABD shows.
  it.each([
    ['C', 'ABCD', null],
    ['B', 'ABCD', 'ABbCD'],
    ['D', 'ABCD', 'ABD'],
    ['D', 'ABD', null],
  ])('on %s over %s while a pad holds after B', (itemId, order, becomes) => {
    const tapped = tap(itemId, order, 1, true);
    expect(tapped && written(tapped)).toBe(becomes);
  });

  it('keeps the origins of earlier taps, and every field of what it copies', () => {
    const withPad = base.map((item) => ({ ...item, padAfter: true }));
    const playing = { items: withPad, origins: { b: 'B' }, sounding: 0 };
    const tapped = tappedOrder('A', withPad, playing, () => 'a');
    expect(tapped?.origins).toEqual({ a: 'A', b: 'B' });
    expect(tapped?.items[1]).toEqual({ id: 'a', sectionId: 'section-A', padAfter: true });
  });
});

// A next item that the base lacks reads as null yet counts as changed (AXCD), as does going on
// after the last block (ABCDa). A sounding item outside the base makes both flags false.
it.each<[order: string, sounding: number, next: string | null, changed: boolean, repeat: boolean]>([
  ['ABCD', 0, 'B', false, false],
  ['AaBCD', 0, 'A', true, true],
  ['ACD', 0, 'C', true, false],
  ['ABCD', 3, null, false, false],
  ['ABCDa', 3, 'A', true, false],
  ['XBCD', 0, 'B', false, false],
  ['AXCD', 0, null, true, false],
  ['', 0, null, false, false],
])('%s sounding its item %i reads on the strip', (order, sounding, next, changed, repeat) => {
  const playing = { ...orderOf(order), sounding };
  expect([nextId(base, playing), isChanged(base, playing), isRepeat(base, playing)]).toEqual([next, changed, repeat]);
});

it('reads the sounding item onto the base, by its original', () => {
  const at = (order: string, sounding: number) => soundingIndex(base, { ...orderOf(order), sounding });
  expect([at('ABCDb', 4), at('ACD', 1), at('AX', 1), at('A', 1)]).toEqual([1, 2, null, null]);
});

// Without a hold, a pad missing from the list is never next, and a missing target lets a pad
// anywhere in it count. With both found, the pad must not lie after the target: C at 2 fails
// against B at 1.
it.each<[afterItemId: string | null, holding: boolean, targetId: string | null, next: boolean]>([
  ['C', true, 'A', true],
  [null, true, null, true],
  ['C', false, 'B', false],
  ['C', false, 'C', true],
  ['C', false, 'D', true],
  ['C', false, null, true],
  ['C', false, 'X', true],
  ['X', false, null, false],
  [null, false, null, false],
])(
  'the chip stands for a pad after %s (holding: %s) when one asked for would follow %s: %s',
  (after, holding, target, next) => expect(padIsNext(base, { afterItemId: after, holding }, target)).toBe(next),
);
