/*
 * Checks when a slide's copy counts as outdated, and how a stored slot gets the local name of the
 * arrangement it follows.
 */
import { expect, it } from 'vitest';
import { isStale, stampSourceName } from './followed-arrangement';

it.each([
  ['saved-1', 2, 3, true],
  ['saved-1', 2, 2, false],
  ['saved-1', 2, null, false],
  ['saved-1', null, 3, false],
  [null, null, 3, false],
])('a copy of %j at revision %j, now at %j: stale is %j', (sourceId, sourceRevision, libraryRevision, stale) =>
  expect(isStale({ sourceId, sourceRevision }, libraryRevision)).toBe(stale),
);

/**
 * The name stands first and `later` is a member that `read` doesn't know, so a slot rebuilt from
 * the read content would show up as a difference.
 */
const slot = {
  sourceName: 'Sunday',
  later: { kept: true },
  songId: 'song-1',
  sourceId: 'saved-1',
  arrangement: { items: [], groups: {}, stems: {}, master: 1 },
};

// Comparing the text also checks the key order, which a deep comparison would ignore.
it("carries this computer's name of the followed arrangement, everything else as stored", () => {
  const stamped = stampSourceName(slot, (id) => (id === 'saved-1' ? 'Easter' : null));
  expect(JSON.stringify(stamped)).toBe(JSON.stringify({ ...slot, sourceName: 'Easter' }));
});

// `toBe` asks for the same object, not an equal one. The cases are an unknown name, an unchanged
// name, a slot that can't be read, one that follows nothing, and no slot.
it('answers the very slot when there is nothing to change', () => {
  const unreadable = { ...slot, songId: '' };
  const own = { ...slot, sourceId: null };
  expect(stampSourceName(slot, () => null)).toBe(slot);
  expect(stampSourceName(slot, () => 'Sunday')).toBe(slot);
  expect(stampSourceName(unreadable, () => 'Easter')).toBe(unreadable);
  expect(stampSourceName(own, () => 'Easter')).toBe(own);
  expect(stampSourceName(null, () => 'Easter')).toBeNull();
});
