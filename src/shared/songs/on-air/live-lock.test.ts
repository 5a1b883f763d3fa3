/*
 * Checks how an engine's position in the played order becomes a lock on the slide's own order, and
 * the lock that stands before any report. Orders are spelt as letters, where the lower-case b is a
 * repeat whose original is B.
 */
import { expect, it } from 'vitest';
import type { SongLiveLock } from '../../playback/song-on-air';
import { orderOf } from '../strip/fixtures/orders';
import { liveLockOf, openingLock } from './live-lock';

const base = orderOf('ABCD').items;

// In the skip, A and D are fixed and D is the fourth item of the base, so B and C are locked too.
// With no more to add, 3 fixed items exceed playing index 1 plus 1, so the next is fixed.
it.each<[what: string, order: string, playing: number, fixed: number, Omit<SongLiveLock, 'holdingPad'>]>([
  ['a repeat', 'ABbCD', 2, 3, { fixedItemIds: ['A', 'B'], playingItemId: 'B', nextFixed: false }],
  ['a skip', 'AD', 0, 2, { fixedItemIds: ['A', 'B', 'C', 'D'], playingItemId: 'A', nextFixed: true }],
  ['no more to add', 'AB', 1, 3, { fixedItemIds: ['A', 'B'], playingItemId: 'B', nextFixed: true }],
  ['nothing sounding', 'AB', 2, 1, { fixedItemIds: ['A'], playingItemId: null, nextFixed: false }],
  ['an item that the slide lacks', 'XA', 0, 1, { fixedItemIds: [], playingItemId: 'X', nextFixed: false }],
])('locks %s', (_what, order, playingIndex, fixedItemCount, lock) => {
  const engine = { playingIndex, fixedItemCount, holdingPad: true };
  expect(liveLockOf(base, orderOf(order), engine)).toEqual({ ...lock, holdingPad: true });
});

it('opens on the first item', () => {
  const free = { holdingPad: false, nextFixed: false };
  expect(openingLock(base)).toEqual({ fixedItemIds: ['A'], playingItemId: 'A', ...free });
  expect(openingLock([])).toEqual({ fixedItemIds: [], playingItemId: null, ...free });
});
