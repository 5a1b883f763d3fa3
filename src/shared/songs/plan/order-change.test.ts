/*
 * Tests how playback follows when the order of a playing song is edited: which moment of the new
 * plan it lands on, and how much of the queued sound can stay. Orders are short strings that
 * planOf turns into plans. The first table covers carry alone, and the second covers reorderMove,
 * which builds on it, by varying one shared playing moment.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { carry, type PlayingMoment, type ReorderMove, reorderMove } from './order-change';
import { plan } from './song-plan';

// Verse 20 s, chorus 10 s, tag 4 s, intro 8 s.
const SECTIONS: Readonly<Record<string, string>> = { V: 'verse-1', C: 'chorus', T: 'tag', I: 'intro' };

/** One letter an item: its section's, in either case, so that a section can be placed twice. */
function planOf(items: string) {
  // The letter is also the item's id, so it stands for the same item in the old order and the new.
  const placed = [...items].map((id) => ({ id, sectionId: SECTIONS[id.toUpperCase()] ?? id }));
  return plan(fullBandSong, placed, 54);
}

describe('carry', () => {
  // In VCT, 23 s is 3 s into the chorus; in TIVC the chorus begins at 4 + 8 + 20 = 32, which gives
  // 35. In VC, 32 s is 2 s past the end: that stays so while the chorus is last, but with a tag
  // after it the moment stops at the chorus's end, 30.
  it.each<[from: string, planSec: number, to: string, carried: ReturnType<typeof carry>]>([
    ['VCT', 23, 'TIVC', { planSec: 35, sameItem: true }],
    ['VC', 32, 'TC', { planSec: 16, sameItem: true }],
    ['VC', 32, 'VCT', { planSec: 30, sameItem: true }],
    ['VCT', 23, 'VTI', { planSec: 20, sameItem: false }],
    ['VCT', 31, 'VC', null],
    ['', 3, 'V', { planSec: 0, sameItem: false }],
    ['', 3, '', null],
  ])('takes %j at %s s into %j', (from, planSec, to, carried) =>
    expect(carry(planOf(from), planSec, planOf(to))).toEqual(carried),
  );
});

describe('reorderMove', () => {
  // In an order that begins with VCT this is 3 s into the chorus, with sound handed over up to 1 s
  // into the tag.
  const inChorus: PlayingMoment = { planSec: 23, queuedPlanSec: 31, queuedAhead: true, padStopIndex: null };
  const stop: ReorderMove = { move: 'stop' };
  const clock = (planSec: number): ReorderMove => ({ move: 'clock', planSec });
  const resync = (planSec: number): ReorderMove => ({ move: 'resync', planSec });
  const requeue = (planSec: number, queuedAfter: string | null, queuedBefore: string | null): ReorderMove => ({
    move: 'requeue',
    planSec,
    queuedAfter,
    queuedBefore,
  });

  // A requeue needs the items from the sounding one to the held one to be unchanged: VCTI to VCTV
  // keeps chorus and tag, while VCIT puts the intro where the tag is held. The last two rows sit
  // on either side of the end of VCT at 34 s: sound queued up to it can be joined, and sound
  // beyond it can't.
  it.each<[what: string, from: string, to: string, playing: Partial<PlayingMoment>, move: ReorderMove]>([
    ['nothing before or after', '', '', {}, stop],
    ['a first order', '', 'V', {}, resync(0)],
    ['no order left', 'VC', '', {}, stop],
    ['nothing left in its place', 'VC', 'V', {}, stop],
    ['another item in its place', 'VCT', 'VTI', {}, resync(20)],
    ['only items before it changed', 'VCT', 'TVCT', {}, clock(27)],
    ['a pad to come after it', 'VCTI', 'VCI', { padStopIndex: 1 }, clock(23)],
    ['a pad to come after a later item', 'VCTI', 'VCI', { padStopIndex: 2 }, resync(23)],
    ['a change after the held item', 'VCTI', 'VCTV', {}, requeue(23, 'chorus', 'intro')],
    ['the held item last', 'VCT', 'VCTI', {}, requeue(23, 'chorus', null)],
    ['a change of the held item', 'VCTI', 'VCIT', {}, resync(23)],
    ['an order that ends before the held item', 'VCTI', 'VC', {}, resync(23)],
    ['sound held inside the sounding item only', 'VCTI', 'TVC', { queuedPlanSec: 24 }, requeue(27, 'verse-1', 'tag')],
    ['sound held just inside the first item', 'VC', 'VT', { planSec: 2, queuedPlanSec: 3 }, requeue(2, null, 'chorus')],
    ['nothing left to give the players', 'VCTI', 'VCTV', { queuedAhead: false }, resync(23)],
    ['sound held up to the run-out', 'VCT', 'VCTI', { queuedPlanSec: 34 }, requeue(23, 'chorus', null)],
    ['the run-out queued', 'VCT', 'VCTI', { queuedPlanSec: 34.5 }, resync(23)],
  ])('%s: %j becomes %j', (_what, from, to, playing, move) =>
    expect(reorderMove(planOf(from), planOf(to), { ...inChorus, ...playing })).toEqual(move),
  );
});
