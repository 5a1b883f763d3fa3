/*
 * Checks the readers that turn an unknown report into a live lock or a pad state, and the
 * comparisons that tell whether two of them say the same. Each refusal and each difference spoils
 * one field of a valid sample, so a failing case points at the check for that field.
 */
import { describe, expect, it } from 'vitest';
import type { SongLiveLock, SongPadState } from '../../playback/song-on-air';
import { readSongLiveLock, readSongPadState, sameSongLiveLock, sameSongPadState } from './song-reports';

const lock: SongLiveLock = { fixedItemIds: ['A', 'B'], playingItemId: 'B', holdingPad: false, nextFixed: true };
const pad: SongPadState = {
  afterItemId: 'B',
  holding: false,
  asked: true,
  next: true,
  played: ['A', 'B'],
  returning: { fromSec: 12.5, toSec: 16 },
};
/**
 * Extra fields that a report may carry; the readers must drop them, or toEqual would fail against
 * the bare sample.
 */
const stamp = { occupancyId: 7, slideId: 'slide-1' };

describe('a live lock', () => {
  it('reads without what it is stamped with', () => {
    expect(readSongLiveLock({ ...lock, ...stamp })).toEqual(lock);
    expect(readSongLiveLock({ ...lock, playingItemId: null })).toEqual({ ...lock, playingItemId: null });
  });

  // A list holding a valid lock is refused as well as null, and an undefined playing item is
  // refused although null is a valid one.
  it.each([
    null,
    [lock],
    { ...lock, fixedItemIds: ['A', 2] },
    { ...lock, fixedItemIds: 'AB' },
    { ...lock, playingItemId: undefined },
    { ...lock, holdingPad: 'false' },
    { ...lock, nextFixed: 1 },
  ])('is none: %j', (report) => expect(readSongLiveLock(report)).toBeNull());

  it('says the same as its equal only', () => {
    expect(sameSongLiveLock(lock, structuredClone(lock))).toBe(true);
    // The same ids in another order make a different lock, since the order of the items counts.
    const others: Partial<SongLiveLock>[] = [
      { fixedItemIds: ['B', 'A'] },
      { fixedItemIds: ['A'] },
      { playingItemId: null },
      { holdingPad: true },
      { nextFixed: false },
    ];
    expect(others.filter((other) => sameSongLiveLock(lock, { ...lock, ...other }))).toEqual([]);
  });
});

describe('a pad state', () => {
  it('reads without what it is stamped with', () => {
    // The unknown field inside the returning span is dropped too, because the span is rebuilt from
    // its two numbers.
    expect(readSongPadState({ ...pad, ...stamp, returning: { ...pad.returning, later: 1 } })).toEqual(pad);
    const idle = { ...pad, afterItemId: null, returning: null };
    expect(readSongPadState(idle)).toEqual(idle);
  });

  // An infinite second is refused like a text one: both ends of the span must be finite numbers.
  it.each([
    undefined,
    { ...pad, afterItemId: undefined },
    { ...pad, holding: 0 },
    { ...pad, asked: null },
    { ...pad, next: 'yes' },
    { ...pad, played: ['A', 2] },
    { ...pad, returning: undefined },
    { ...pad, returning: [12.5, 16] },
    { ...pad, returning: { fromSec: 12.5, toSec: '16' } },
    { ...pad, returning: { fromSec: 12.5, toSec: Number.POSITIVE_INFINITY } },
  ])('is none: %o', (report) => expect(readSongPadState(report)).toBeNull());

  it('says the same as its equal only', () => {
    expect(sameSongPadState(pad, structuredClone(pad))).toBe(true);
    expect(sameSongPadState({ ...pad, returning: null }, { ...pad, returning: null })).toBe(true);
    // The last two cases move one end of the span each, so both ends have to be compared.
    const others: Partial<SongPadState>[] = [
      { afterItemId: null },
      { holding: true },
      { asked: false },
      { next: false },
      { played: ['B', 'A'] },
      { returning: null },
      { returning: { fromSec: 12.5, toSec: 17 } },
      { returning: { fromSec: 12, toSec: 16 } },
    ];
    expect(others.filter((other) => sameSongPadState(pad, { ...pad, ...other }))).toEqual([]);
  });
});
