/*
 * Checks how a newly saved order is merged into a song that is already playing. Fixed cases spell
 * out the merged order, then random runs of taps and Saves feed each result into the next step, so
 * that ids and origins left over from earlier steps are put to the test too.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { mintCopies, orderOf, written } from './fixtures/orders';
import { ownOrderPlaying } from './own-order';
import { isStripOrder, type StripPlaying } from './strip-order';
import { tappedOrder } from './strip-taps';

// The held count runs from the start of the playing order and includes the sounding item. With
// ACBD saved over ABCD at 0 and 3 held, B and C play on; what the save has after C is B and D, and
// B is in use already, so it returns as the copy b. A count of 4 over the three items of ABC means
// that the end is held too, and nothing is added.
it.each<[what: string, saved: string, playing: string, sounding: number, held: number, becomes: string]>([
  ['a sounding copy stands in for its block', 'ABCD', 'AaBCD', 1, 2, 'aBCD'],
  ['copies to come go', 'ABCD', 'AaBCD', 0, 1, 'ABCD'],
  ['held items play on', 'ACBD', 'ABCD', 0, 3, 'ABCbD'],
  ['a held item that the save took out plays on', 'ACD', 'ABCD', 0, 2, 'ABCD'],
  ['a held copy plays on', 'ABCD', 'AaBCD', 0, 2, 'AaBCD'],
  ['nothing follows once the deck holds the end', 'ACB', 'ABC', 0, 4, 'ABC'],
  ['nor once it holds that of the sounding item', 'ABCD', 'ABC', 2, 4, 'ABC'],
  ['a save can still add to the end before that', 'ACB', 'ABC', 0, 3, 'ABCb'],
  ['the save no longer has the sounding item', 'CD', 'ABCD', 0, 2, 'CD'],
  ['nor the block of a sounding copy', 'CD', 'AaCD', 1, 3, 'CD'],
  ['a held item plays on that the save has before the sounding one', 'BAC', 'ABC', 0, 2, 'bABaC'],
  ['what a tap chose follows, whatever the save adds', 'ABCDEN', 'AECDe', 1, 3, 'ABcDECdeN'],
  ['nothing sounds', 'BA', 'AB', 2, 2, 'BA'],
])('%s: %s over %s at %i with %i held', (_what, saved, playing, sounding, held, becomes) => {
  const order = ownOrderPlaying(orderOf(saved).items, { ...orderOf(playing), sounding }, held, mintCopies());
  expect(written(order)).toBe(becomes);
  const ids = order.items.map(({ id }) => id);
  // Every origin must belong to an item still in the order, so none is left behind for a copy that
  // went.
  expect(ids).toEqual(expect.arrayContaining(Object.keys(order.origins)));
});

it('takes the saved order where the held items play alike, unless their pads differ', () => {
  const playing = { ...orderOf('ABC'), sounding: 0 };
  const saved = [...orderOf('A').items, { id: 'X', sectionId: 'section-B', padAfter: false }, ...orderOf('C').items];
  const order = ownOrderPlaying(saved, playing, 2, mintCopies());
  // The held item keeps its id, in the place of the saved one.
  expect([order.items.map(({ id }) => id), written(order)]).toEqual([['A', 'B', 'C'], 'AxC']);

  // Here the saved X has a pad and the held B has none, so B can't take its place. B plays on
  // first and X follows as an item of its own.
  const withPad = saved.map((item) => ({ ...item, padAfter: item.id === 'X' }));
  expect(written(ownOrderPlaying(withPad, playing, 2, mintCopies()))).toBe('ABXC');
});

it('makes only orders that a report of them may hold, through any taps and Saves', () => {
  // Taps may name a block that the base lacks, and a saved order may be empty.
  const step = fc.record({
    /** The block tapped, or else the order saved. */
    change: fc.oneof(fc.constantFrom(...'ABCDEF'), fc.shuffledSubarray([...'ABCDEF'])),
    soundedOn: fc.nat({ max: 2 }),
    heldAhead: fc.nat({ max: 3 }),
  });
  fc.assert(
    fc.property(fc.array(step, { maxLength: 12 }), (steps) => {
      const mintId = mintCopies();
      let base = orderOf('ABCD').items;
      let playing: StripPlaying = { items: base, origins: {}, sounding: 0 };
      for (const { change, soundedOn, heldAhead } of steps) {
        const before = playing.items;
        const sounding = Math.min(before.length - 1, playing.sounding + soundedOn);
        if (typeof change === 'string') {
          playing = { ...playing, sounding, ...tappedOrder(change, base, { ...playing, sounding }, mintId) };
        } else {
          base = orderOf(change.join('')).items;
          const order = ownOrderPlaying(base, { ...playing, sounding }, sounding + 1 + heldAhead, mintId);
          // The merge can move the sounding item, so its index is looked up again by id. It
          // becomes -1 when the save dropped that item.
          playing = { ...order, sounding: order.items.findIndex(({ id }) => id === before[sounding]?.id) };
        }
        // The order from before the step is allowed as well, since held items may no longer be in
        // the base.
        expect(isStripOrder([...base, ...before], playing)).toBe(true);
      }
    }),
  );
});
