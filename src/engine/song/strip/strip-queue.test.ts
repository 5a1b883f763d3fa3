/*
 * Drives the strip queue against a played song under fake timers, so that passing seconds moves
 * the music without waiting. Each test starts a fresh song through `playing`, taps or saves at a
 * chosen moment, and compares the arrangement, the pad and the dips. A dip count of 0 means the
 * music was never taken away.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { playSong } from '../testing/played-song';
import { songOf } from '../testing/test-song';
import { createStripQueue } from './strip-queue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const PAD = 'pad.m4a';
const block = (part: number, id = `${part}`) => ({ id, sectionId: `part-${part}` });
const base = [block(0), block(1), block(2)];

/** Three parts of eight seconds each, a while into the first. */
async function playing(forSec = 1) {
  const part = { bars: 4, pickupBeats: 0, sung: false, lastWordSec: 0, tailSec: 0 };
  const song = playSong(songOf([part, part, part]), base, 40);
  // Counted ids make the copies predictable, so orders can be compared by name.
  let copies = 0;
  const strip = createStripQueue(song, () => {
    copies += 1;
    return `copy ${copies}`;
  });
  song.play(0);
  await song.pass(forSec);
  // `order` is a function so that it reads the arrangement at the time of the call, not as it was
  // here.
  return { song, strip, order: () => song.arrangement.map(({ id }) => id) };
}

it('has a block play next, and takes that back', async () => {
  const { song, strip, order } = await playing();
  expect(strip.tap('1', base)).toBeNull();
  expect(strip.tap('0', base)).toMatchObject({ origins: { 'copy 1': '0' } });
  expect(order()).toEqual(['0', 'copy 1', '1', '2']);
  // A new choice replaces the one before: the copy goes, and block 1 is skipped.
  expect(strip.tap('2', base)?.items.map(({ id }) => id)).toEqual(['0', '2']);
  strip.tap('1', base);
  expect([order(), song.dips()]).toEqual([['0', '1', '2'], 0]);
});

it('changes nothing once the music holds what would follow', async () => {
  // Half a second before the first block ends at 8 s, block 1 is already fixed, so the tap is
  // refused.
  const { strip, order } = await playing(7.5);
  expect(strip.tap('2', base)).toBeNull();
  expect(order()).toEqual(['0', '1', '2']);
  expect(strip.liveLock(base)).toEqual({
    fixedItemIds: ['0', '1'],
    playingItemId: '0',
    holdingPad: false,
    nextFixed: true,
  });
});

it('asks for a pad after the sounding block, which drops a choice, and takes it back', async () => {
  const { song, strip, order } = await playing();
  strip.tap('2', base);
  // Without a file the tap returns early, and the choice of block 2 stays as well.
  strip.tapPad(base, null);
  expect(song.padAfterItemId).toBeNull();
  expect(strip.tapPad(base, PAD)?.items.map(({ id }) => id)).toEqual(['0', '1', '2']);
  expect([song.padAfterItemId, strip.padIsNext, order()]).toEqual(['0', true, ['0', '1', '2']]);
  // Null here, though the pad is taken back: the order itself hasn't changed.
  expect(strip.tapPad(base, PAD)).toBeNull();
  expect([song.padAfterItemId, strip.padIsNext]).toEqual([null, false]);
});

it('leads from a pad into the block that is tapped', async () => {
  const { song, strip, order } = await playing();
  strip.tapPad(base, PAD);
  // Ten seconds in all, past the end of block 0 at 8 s, so the pad is holding.
  await song.pass(9);
  expect(song.isHoldingPad).toBe(true);
  strip.tap('2', base);
  expect([song.isHoldingPad, order()]).toEqual([false, ['0', '2']]);
  expect(strip.liveLock(base).playingItemId).toBe('2');
});

it('goes back to the slide’s own order, the sounding copy standing in for its block', async () => {
  const { song, strip, order } = await playing();
  strip.tap('0', base);
  // At 9 s the copy has taken over from block 0.
  await song.pass(8);
  expect(strip.takeOwnOrder(base)).toEqual({
    items: [{ ...base[0], id: 'copy 1' }, base[1], base[2]],
    origins: { 'copy 1': '0' },
  });
  expect([order(), song.dips()]).toEqual([['copy 1', '1', '2'], 0]);
});

it.each([
  ['what a tap repeats is saved as a block of its own', 7, '0', [block(0), block(0, 'again'), block(1), block(2)]],
  ['the coming block is another one of the same section', 7, null, [block(0), block(1, 'new'), block(2)]],
  ['something is added to a song that is about to end', 23, null, [...base, block(0, 'again')]],
])('never breaks the music for a Save: %s', async (_what, atSec, tapped, saved) => {
  const { song, strip } = await playing();
  if (tapped !== null) strip.tap(tapped, base);
  await song.pass(atSec - 1);
  // Read before the Save, which replaces the arrangement these ids come from.
  const soundingIds = song.arrangement.slice(0, song.fixedItemCount).map(({ id }) => id);
  expect(strip.takeOwnOrder(saved).items.slice(0, soundingIds.length)).toEqual(
    soundingIds.map((id) => expect.objectContaining({ id })),
  );
  // Two more seconds cross the join: from 7 to 9 s, or from 23 to 25 s around the song's end at 24
  // s.
  await song.pass(2);
  expect(song.dips()).toBe(0);
});
