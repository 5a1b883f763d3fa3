/*
 * Checks the records that are made of a running session: public state, snapshot, playlist info and
 * descriptor. The session helper builds a live session around one film, and stateOf supplies
 * neutral facts about the slide on air, so a case names just what it changes. Several cases
 * compare two records of the same session, because they answer the same question differently.
 */
import { expect, it } from 'vitest';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { LiveSession } from '../session/state/live-session';
import { newLiveSession } from '../session/state/live-session';
import { film, still } from '../testing/slides';
import {
  type OnAirFacts,
  playlistInfoOf,
  publicStateOf,
  sessionDescriptorOf,
  sessionSnapshotOf,
} from './session-records';

/**
 * The changes are spread last and so override even the opening values. The endless duration is the
 * starting point for a streamed item whose length isn't known.
 */
function session(changes: Partial<LiveSession> = {}, slides: readonly PreparedSlide[] = [film('film')]): LiveSession {
  const opening = { tag: 'playlist', sessionId: 'sess_1', mode: 'dual', occupancyId: 7, slides } as const;
  return { ...newLiveSession(opening), slideDuration: Number.POSITIVE_INFINITY, ...changes };
}

function stateOf(live: LiveSession, facts: Partial<OnAirFacts> = {}) {
  const nothing = { shownLengthSec: null, pendingStartAt: null, currentSlide: null };
  return publicStateOf(live, { ...nothing, lapIsSlideEnd: false, isBlack: false, ...facts });
}

const driver = { driverName: 'playlist', endOverride: 'none' } as const;
const unknownLength = () => null;

// At 60 seconds a shown length of 200 leaves 140, and one of 50 leaves 0 rather than -10. The
// snapshot keeps the session's own endless length.
it('shows a streamed item with the length that came with it, and counts by its own', () => {
  const live = session({ currentTime: 60 });
  expect(stateOf(live)).toMatchObject({ slideDuration: Infinity, remaining: Infinity });
  expect(stateOf(live, { shownLengthSec: 200 })).toMatchObject({ slideDuration: 200, remaining: 140 });
  expect(stateOf(live, { shownLengthSec: 50 }).remaining).toBe(0);
  expect(sessionSnapshotOf(live, driver).slideDurationSec).toBe(Infinity);
});

// The start is held for occupancy 7. Once the session is at 8 the key itself must be gone, not
// merely undefined.
it('tells where a player is to open only while its slide is on air', () => {
  const pendingStartAt = { occupancyId: 7, seconds: 95 };
  expect(stateOf(session(), { pendingStartAt }).startAtSec).toBe(95);
  expect(stateOf(session({ occupancyId: 8 }), { pendingStartAt })).not.toHaveProperty('startAtSec');
});

it('counts a slideshow in one, and names it for its slides', () => {
  const child = { isGroupChild: true, groupId: 'show' };
  // The two children have made-up ids, so the anchor has to be 'show', and the next logical slide
  // is 'b' although the next in the list is the second child.
  const slides = [still('a'), still('pseudo_group_1', child), still('pseudo_group_2', child), still('b')];
  // 10 seconds are banked and the current slide has run for 5, hence 15 in all.
  const slideshowClock = { groupId: 'show', restartToken: 0, bankedSec: 10 };
  const live = session({ currentIndex: 1, currentTime: 5, slideshowClock }, slides);
  expect(stateOf(live)).toMatchObject({
    slideshowElapsedSec: 15,
    nextSlide: { id: 'pseudo_group_2' },
    nextLogicalSlide: { id: 'b' },
    anchorSlideId: 'show',
  });
  const descriptorAt = (currentIndex: number) => {
    const moved = { ...live, currentIndex };
    return sessionDescriptorOf(moved, playlistInfoOf(moved, unknownLength));
  };
  // The first slide stands outside the slideshow and the second is its child.
  expect([0, 1].map((index) => descriptorAt(index).currentGroupId)).toEqual([null, 'show']);
  expect(stateOf(session())).not.toHaveProperty('slideshowElapsedSec');
});

it('has no playlist id for an item on its own', () => {
  const live = session({ tag: 'single' });
  const info = playlistInfoOf(live, unknownLength);
  // The same absence is told in three ways: an empty string, the session's id and null.
  expect([stateOf(live).playlistId, info.id, sessionDescriptorOf(live, info).playlistId]).toEqual(['', 'sess_1', null]);
});

it('counts in only songs of a service', () => {
  const { song } = session();
  const countIn = { slideId: 'film', bars: 2 };
  const tags = ['playlist', 'single'] as const;
  // Both sessions hold the same count-in; the tag alone decides whether it is told.
  expect(tags.map((tag) => stateOf(session({ tag, song: { ...song, countIn } })).songCountIn)).toEqual([countIn, null]);
});

// A single item claims the keys unless it was opened for one slide; a preview never does. The
// occupancy 7 comes out as text.
it.each([
  ['playlist', null, true],
  ['single', null, true],
  ['single', 'slide', false],
  ['preview', null, false],
] as const)("takes the system's media keys for a %s of slide %s: %s", (tag, singleSlideId, nowPlayingClaimed) => {
  expect(sessionSnapshotOf(session({ tag, singleSlideId }), driver)).toMatchObject({
    isActive: true,
    currentOccupancyId: '7',
    nowPlayingClaimed,
  });
});

it('says when nothing is on air', () => {
  // The driver passed in is named 'playlist', yet the idle snapshot says 'inline'.
  expect(sessionSnapshotOf(null, driver)).toMatchObject({
    sessionTag: 'none',
    driverName: 'inline',
    isActive: false,
    isPlaying: false,
    slideDurationSec: 0,
    transitionState: 'idle',
    nowPlayingClaimed: false,
    currentOccupancyId: null,
    endOverride: 'none',
  });
});

it('adds up the queue, open where a slide waits or loops', () => {
  const slides = [still('picture'), still('title', { holdUntilAdvanced: true }), film('film'), film('film')];
  const lengthOf = (fileId: string | null) => (fileId === 'film' ? 60 : null);
  // The two films give 120 seconds and the stills the other 30. The held title alone opens the
  // total, as the next line shows by taking it out of a copy.
  expect(playlistInfoOf(session({}, slides), lengthOf).total).toEqual({ seconds: 150, indeterminate: true });
  expect(playlistInfoOf(session({}, slides.toSpliced(1, 1)), lengthOf).total.indeterminate).toBe(false);
});
