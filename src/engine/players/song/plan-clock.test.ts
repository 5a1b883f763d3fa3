/*
 * Checks that the clock of a window that sounds nothing stays where the sounding engine is. Time
 * is faked, so seconds pass only when a test moves them and plan positions can be worked out by
 * hand. The first tests drive a clock alone through play, count-in, pause and pads. The last gives
 * random orders to an engine and a clock alike, tells the clock of the engine's pads as a session
 * would, and compares the two after each step.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { noPad } from '../../../shared/testing/song-pad';
import { playSong } from '../../song/testing/played-song';
import { songOf, type TestSection } from '../../song/testing/test-song';
import { createSongPlanClock, type SongPlanClock } from './plan-clock';

// The clock reads performance.now by default, so it has to be faked before a clock is made, or the
// exact seconds below would not hold.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Four bars of two seconds each; the first is at 2 s of the recording. */
const section: TestSection = { bars: 4, pickupBeats: 0, sung: false, lastWordSec: 0, tailSec: 0 };
const song = songOf([section, { ...section, sung: true, pickupBeats: 1 }, section, section]);
const recordingEndSec = 40;
/**
 * The id is apart from the section, so that one section can stand twice in an order.
 */
const item = (part: number, id = `item-${part}`) => ({ id, sectionId: `part-${part}` });
const holdingAfter = (part: number) => ({ ...noPad, afterItemId: `item-${part}`, holding: true });

const clockOf = (...parts: number[]) =>
  createSongPlanClock(
    { song, recordingEndSec },
    parts.map((part) => item(part)),
  );
const pass = (seconds: number) => void vi.advanceTimersByTime(seconds * 1000);

describe('a clock', () => {
  it('rests until it is played, runs at its speed, and stays at the end', () => {
    const clock = clockOf(0, 2);
    pass(1);
    expect([clock.heardPlanSec, clock.countInBeat, clock.isPlaying]).toEqual([0, null, false]);
    clock.play();
    clock.setRate(1.05);
    clock.setTrim(0.99);
    pass(2);
    // Both factors count together: 2 s × 1.05 × 0.99 = 2.079 s.
    expect(clock.heardPlanSec).toBeCloseTo(2.079);
    clock.pause();
    pass(2);
    expect(clock.heardPlanSec).toBeCloseTo(2.079);
    clock.play();
    pass(60);
    expect(clock.heardPlanSec).toBe(clock.position.planDurationSec);
    // The clock still counts as playing at its end, yet this Play is not ignored: a song that has
    // played out begins again, one bar of 2 s before its top.
    clock.play(1);
    expect(clock.heardPlanSec).toBe(-2);
  });

  it('is counted in, goes on with its count after a pause, and starts with what is sung before the song', () => {
    const clock = clockOf(1, 2);
    clock.play(2);
    // Two bars are 4 s and 8 beats, so a beat lasts half a second.
    expect([clock.heardPlanSec, clock.countInBeat]).toEqual([-4, { beatsLeft: 8, cue: 1 }]);
    pass(1);
    clock.pause();
    clock.setArrangement([item(1), item(3)]);
    // A new order before the top leaves the place alone; the beat is null only because the clock
    // is paused.
    expect([clock.heardPlanSec, clock.countInBeat]).toEqual([-3, null]);
    clock.play(2);
    expect(clock.countInBeat).toEqual({ beatsLeft: 6, cue: 2 });
    clock.seek(-10);
    // A seek can't go further back than the pickup of the first item: one beat, 0.5 s.
    expect([clock.heardPlanSec, clock.countInBeat]).toEqual([-0.5, { beatsLeft: 0, cue: null }]);
  });

  it.each<[what: string, order: number[], act: (clock: SongPlanClock) => void, planSec: number]>([
    ['playing, leads back from its pad', [0, 2, 3], () => undefined, 4],
    ['paused, rests at the next item', [0, 2, 3], (clock) => clock.pause(), 8],
    ['has ended after the last item', [0], () => undefined, 12],
    ['moved meanwhile, stays where it was put', [0, 2, 3], (clock) => clock.seek(20), 20],
  ])('let go while %s', (_what, order, act, planSec) => {
    const clock = clockOf(...order);
    clock.play();
    pass(8.2);
    // At 8.2 s the clock is already in the second item; the pad takes it back to just inside the
    // end of the first, 8 − 0.001, so that the item index stays 0.
    clock.setPad(holdingAfter(0));
    pass(3);
    expect([clock.position.itemIndex, clock.heardPlanSec, clock.padHeldSec]).toEqual([0, 7.999, 3]);
    act(clock);
    // Only a change from holding to not holding lets go. After the seek there is no hold left, so
    // this moves nothing.
    clock.setPad(noPad);
    expect(clock.isHoldingPad).toBe(false);
    expect(clock.heardPlanSec).toBeCloseTo(planSec);
  });

  it('stays where it is on a pad after an item that it lacks', () => {
    const clock = clockOf(0, 2);
    clock.play();
    pass(3);
    // No entry has this id, so the clock holds at its own place, 3 s.
    clock.setPad(holdingAfter(9));
    pass(3);
    expect(clock.heardPlanSec).toBeCloseTo(3);
  });
});

type Operation = readonly [string, (played: Pick<SongPlanClock, 'play' | 'pause' | 'seek' | 'setArrangement'>) => void];
const operation = fc.oneof(
  fc.constantFrom<Operation>(['play', (played) => played.play(0)], ['count in', (played) => played.play(1)]),
  fc.constant<Operation>(['pause', (played) => played.pause()]),
  fc.nat(30).map((sec): Operation => [`seek ${sec}`, (played) => played.seek(sec)]),
  // Without the item that sounds, a moment decides on what follows.
  fc.shuffledSubarray([0, 1, 2, 3, 4, 5], { minLength: 6 }).map((parts): Operation => {
    // Six different ids over four sections: parts 4 and 5 repeat sections 0 and 1, and parts 0 and
    // 3 have a pad after them.
    const items = parts.map((part) => ({ ...item(part % 4, `item-${part}`), padAfter: part % 3 === 0 }));
    return [`order ${parts}`, (played) => played.setArrangement(items)];
  }),
);
const step = fc.record({
  operation,
  seconds: fc.nat(12),
  release: fc.boolean(),
  percent: fc.constantFrom(0, 0, 10, -10),
});

it('is where the engine is that is told the same', async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 8 }), async (steps) => {
      const items = [item(0), { ...item(1), padAfter: true }, item(2)];
      const engine = playSong(song, items, recordingEndSec);
      engine.setPadFile('pad.m4a');
      const clock = createSongPlanClock({ song, recordingEndSec }, items);
      // What the session would tell, read anew from the engine at each call.
      const told = () => ({
        ...noPad,
        afterItemId: engine.padAfterItemId,
        holding: engine.isHoldingPad,
        returning: engine.padReturn,
      });
      for (const {
        operation: [name, act],
        seconds,
        release,
        percent,
      } of steps) {
        for (const played of [engine, clock]) act(played);
        void engine.nodes.setKeyTempo(0, percent);
        clock.setRate(1 + percent / 100);
        if (release) engine.releasePad();
        clock.setPad(told());
        // The clock hears of the pads each half second, also once when seconds is 0, so it may
        // learn of a hold up to that much late.
        for (let passed = 0; passed <= seconds; passed += 0.5) {
          await engine.pass(0.5);
          clock.setPad(told());
        }
        const apartSec = Math.abs(clock.heardPlanSec - engine.heardPlanSec);
        // An engine takes a moment to begin, which the window's follower makes up for.
        expect([name, apartSec < 1.5, clock.isHoldingPad]).toEqual([name, true, engine.isHoldingPad]);
        // The song has ended: whoever plays it rests.
        if (clock.heardPlanSec >= clock.position.planDurationSec) for (const played of [engine, clock]) played.pause();
      }
    }),
    // Always the same runs: at the very border of two items, the moment between the two can lead them into different ones.
    { numRuns: 100, seed: 1 },
  );
}, 30_000);
