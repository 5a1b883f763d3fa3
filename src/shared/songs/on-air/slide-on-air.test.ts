/*
 * Checks how the session's public state becomes the song on air, when two such states count as the
 * same, and which transitions let a song hold on its pad at its end. The cases vary one session,
 * whose single item A gives the opening lock while no lock has been reported.
 */
import { expect, it } from 'vitest';
import type { SongLiveLock } from '../../playback/song-on-air';
import { songEndHoldAllowed } from './end-hold';
import { type SessionOnAir, sameSongOnAir, songOnAirOf } from './slide-on-air';

const items = [{ id: 'A', sectionId: 'verse-1', padAfter: false }];
const song = { content: { arrangement: { items, groups: {}, stems: {}, master: 1 } } };
const session: SessionOnAir = { playlistId: 'playlist-1', currentSlide: { id: 'slide-1', song }, songLock: null };
const openingLock: SongLiveLock = { fixedItemIds: ['A'], playingItemId: 'A', holdingPad: false, nextFixed: false };
const reported: SongLiveLock = { ...openingLock, nextFixed: true };
const onAir = { slideId: 'slide-1', lock: openingLock, inService: true };

it('is the song slide on air, held as its engine reports it', () => {
  expect(songOnAirOf(session)).toEqual(onAir);
  // An empty playlist id means that the song plays on its own.
  expect(songOnAirOf({ ...session, playlistId: '' })).toEqual({ ...onAir, inService: false });
  expect(songOnAirOf({ ...session, songLock: reported })).toEqual({ ...onAir, lock: reported });
  // Content that is null still leaves a song on air: its items fall back to an empty list, so the
  // opening lock fixes nothing and plays nothing.
  const unread = { ...session, currentSlide: { id: 'slide-1', song: { content: null } } };
  expect(songOnAirOf(unread)?.lock).toEqual({ ...openingLock, fixedItemIds: [], playingItemId: null });
});

// The last case has a slide without a song, which is unlike a song whose content is null.
it.each([null, { ...session, currentSlide: null }, { ...session, currentSlide: { id: 'slide-1' } }])(
  'is none without a song slide on air: %j',
  (state) => expect(songOnAirOf(state)).toBeNull(),
);

it('changes with the slide, the lock and the service', () => {
  expect(sameSongOnAir(null, null)).toBe(true);
  expect(sameSongOnAir(onAir, structuredClone(onAir))).toBe(true);
  const others = [null, { ...onAir, slideId: 'slide-2' }, { ...onAir, lock: reported }, { ...onAir, inService: false }];
  // Each pair is compared both ways round, so that null is handled on either side.
  expect(others.filter((other) => sameSongOnAir(onAir, other) || sameSongOnAir(other, onAir))).toEqual([]);
});

it('holds on its own pad at its end unless the connector brings a fade or a pad', () => {
  const types = ['cut', 'pause_until_advanced', 'crossfade', 'auto_pad'] as const;
  expect(types.map((type) => songEndHoldAllowed({ type }))).toEqual([true, true, false, false]);
  expect(songEndHoldAllowed(null)).toBe(true);
});
