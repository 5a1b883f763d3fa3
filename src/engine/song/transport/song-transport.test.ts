/*
 * Plays a test song through fake time and compares the stretches of recording that are heard with
 * what its order, pads, pauses and seeks should give. Part n covers recording seconds 2 + 8n to 10
 * + 8n, so part 2 is 18 to 26. Each case asks something of the song and then lets time run with
 * `pass`, which resolves to the runs heard meanwhile. The random cases at the end use no fixed
 * numbers: they hold the frames heard against the position the song itself reports.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PlayedRun, RATE } from '../testing/deck-nodes';
import { type PlayedSong, playSong } from '../testing/played-song';
import { songOf, type TestSection } from '../testing/test-song';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Four bars of two seconds each, the first at 2 s of the recording. */
const section: TestSection = { bars: 4, pickupBeats: 0, sung: false, lastWordSec: 0, tailSec: 0 };
const song = songOf([section, section, section, section]);
/**
 * A separate id lets the same section stand in an order again as another item.
 */
const item = (part: number, id = `item-${part}`) => ({ id, sectionId: `part-${part}` });

function play(...parts: number[]) {
  return playSong(
    song,
    parts.map((part) => item(part)),
    40,
  );
}

/** Each run in seconds of the recording. */
const secondsOf = (runs: readonly PlayedRun[]) =>
  runs.map(({ from, count }) => [from, from + count].map((frame) => Number((frame / RATE).toFixed(1))).join('-'));

const PAD = 'pad-in-g.m4a';
const RUNS = 40;

/**
 * An unknown section gives 0, which `playOn` takes as too early in the recording to have a lead of
 * its own.
 */
const startSecOf = ({ sectionId }: { sectionId: string }) =>
  song.sections.find(({ id }) => id === sectionId)?.startSec ?? 0;

/**
 * Numbers 0 to 7 fall on four sections, so 1 and 5 give two items with different ids that both
 * play part 1. Those divisible by 3 ask for a pad after them.
 */
const orders = fc
  .uniqueArray(fc.nat(7), { minLength: 1, maxLength: 6 })
  .map((parts) => parts.map((part) => ({ ...item(part % 4, `item-${part}`), padAfter: part % 3 === 0 })));

/** What a person may do, with its name for a report. */
type Operation = readonly [string, (played: PlayedSong) => void];
/**
 * Seeks reach up to 40, far past the end of a short order: parts 0 and 2 make a plan of only 20 s.
 */
const operation = fc.oneof(
  fc.constantFrom<Operation>(
    ['play', (played) => played.play(0)],
    ['pause', (played) => played.pause()],
    ['release', (played) => played.releasePad()],
    ['ask for a pad', (played) => played.setPad(played.padTarget(), PAD)],
    ['take the pad back', (played) => played.setPad(null, null)],
  ),
  fc.nat(40).map((sec): Operation => [`seek ${sec}`, (played) => played.seek(sec)]),
  orders.map((items): Operation => [`order ${items.map(({ id }) => id)}`, (played) => played.setArrangement(items)]),
);

describe('a song', () => {
  it('plays its order to the end, says so once, and then plays from the top', async () => {
    const played = play(0, 2);
    played.play(0);
    expect(secondsOf(await played.pass(25))).toEqual(['2-10', '18-26']);
    expect(played.told).toEqual(['ended']);
    expect([played.isPlaying, played.position.planSec]).toEqual([false, 20]);
    // The song rests at its end now, so this play has to go back to the top. Sound starts about
    // 0.1 s after a play, hence 1.9 s heard in 2 s.
    played.play(0);
    expect(secondsOf(await played.pass(2))).toEqual(['2-3.9']);
  });

  it('goes on where it was paused, and plays from wherever it is moved', async () => {
    const played = play(0, 2);
    played.play(0);
    await played.pass(3);
    played.pause();
    const restsAt = played.position.planSec;
    expect(secondsOf(await played.pass(1))).toEqual([]);
    played.play(0);
    const [run] = await played.pass(1);
    // Recording second 2 is plan second 0 here, so taking off 2 turns the first frame heard into a
    // plan position.
    expect((run?.from ?? 0) / RATE - 2).toBeCloseTo(restsAt, 1);
    played.seek(9);
    // Plan second 9 is 1 s into the second item, which starts at 18, hence 19. Only the last run
    // counts, as the music from before the seek may still be listed.
    expect(secondsOf(await played.pass(1)).at(-1)).toBe('19-19.8');
    expect(played.position.planSec).toBeCloseTo(9.85, 1);
  });

  it('sounds to the end of the fade that pauses it, also where the device has a large buffer', async () => {
    const played = play(0);
    Object.assign(played.nodes, { baseLatencySec: 0.1 });
    played.play(0);
    await played.pass(1);
    played.pause();
    const faded = vi.fn();
    // Not awaited, because the fade needs the passes below to get on; the spy shows between which
    // of them the promise settles.
    void played.faded().then(faded);
    // The fade begins with the next buffer, which may be filled a whole one later.
    await played.pass(0.2);
    expect(faded).not.toHaveBeenCalled();
    await played.pass(0.1);
    expect(faded).toHaveBeenCalled();
  });

  it('is counted in from its top, and carries on with a count that was paused', async () => {
    const played = play(1);
    played.play(1);
    await played.pass(0.7);
    expect(played.countInBeat).toEqual({ beatsLeft: 3, cue: 2 });
    played.pause();
    expect(played.countInBeat).toBeNull();
    await played.pass(1);
    played.play(0);
    await played.pass(0.6);
    expect(played.countInBeat?.beatsLeft).toBe(2);
    // After both passes about 1.1 s of the two-second bar are counted. The other 0.9 s come first,
    // which leaves 1.1 s of part 1. A count begun anew would leave less.
    expect(secondsOf(await played.pass(2))).toEqual(['10-11.1']);
  });
});

describe('a new order', () => {
  // `at` is how long the old order plays before the change, and `heard` covers the 10 s after it.
  // A join loses no time: 3.9 to 10 and 26 to 29.9 add up to 10 s.
  it.each<[string, at: number, parts: number[], heard: string[], joins: boolean]>([
    ['follows the music that sounds', 2, [0, 3], ['3.9-10', '26-29.9'], true],
    ['may put something before it', 2, [1, 0, 2], ['3.9-10', '18-21.9'], true],
    ['is heard with a dip where the deck holds the old one', 7, [0, 3], ['8.9-10', '26-34'], false],
    ['plays what has taken the place of the item that sounds', 2, [3, 2], ['26-34', '18-19.9'], false],
  ])('%s', async (_what, at, parts, heard, joins) => {
    const played = play(0, 2);
    played.play(0);
    await played.pass(at);
    const items = parts.map((part) => item(part));
    // Has to be asked before the change, since it compares the new order with the one still
    // playing.
    expect(played.joinsOn(items)).toBe(joins);
    played.setArrangement(items);
    expect(secondsOf(await played.pass(10))).toEqual(heard);
  });
});

describe('a pad', () => {
  /** A song of parts 0 and 2 that holds on a pad between them. */
  async function held(...after: number[]) {
    const played = play(0, 2, ...after);
    played.play(0);
    await played.pass(1);
    played.setPad('item-0', PAD);
    const heard = secondsOf(await played.pass(9));
    return { played, heard };
  }

  it('holds the song after an item, and leads it into the next', async () => {
    const { played, heard } = await held();
    expect(heard).toEqual(['2.9-8.5']);
    expect([played.isHoldingPad, played.padAfterItemId, played.told]).toEqual([true, 'item-0', []]);
    played.releasePad();
    expect(played.padReturn).toEqual({ fromSec: 4, toSec: 8 });
    // The way back covers plan seconds 4 to 8. No music is heard for about the first 2 s, then the
    // recording's own bar before part 2 plays, from 18 - 2 = 16.
    expect(secondsOf(await played.pass(6))).toEqual(['16-19.9']);
  });

  it('is full for the last bar before it holds, and comes with a swell', async () => {
    const { played } = await held();
    const [rise = '', swell] = played.pad;
    // Takes the first two numbers that end at a space or at the end of the text: when the pad
    // begins and how long it rises. Without a rise both are 0, and the check below fails.
    const [beganSec = 0, riseSec = 0] = (rise.match(/[\d.]+(?= |$)/g) ?? []).map(Number);
    // The music began a moment after its play.
    expect(Math.abs(beganSec + riseSec - 6 - 0.112)).toBeLessThan(0.02);
    expect(swell).toMatch(/^4.8\d swell in 0.25$/);
  });

  it('leads back the same way when what follows is changed, and when it is paused on it', async () => {
    const { played } = await held(3);
    played.releasePad();
    await played.pass(0.5);
    played.setPad('item-2', PAD);
    expect(secondsOf(await played.pass(1))).toEqual([]);
    played.pause();
    await played.pass(1);
    played.play(0);
    // About 1.4 s of the silent 2 s had gone by before the pause. Only the rest is waited for, so
    // the music still enters at 16 and gets 4.3 of the 5 s.
    expect(secondsOf(await played.pass(5))).toEqual(['16-20.3']);
  });
});

describe('whatever is asked of a song', () => {
  /** Plays on for a while, held against its own word of what sounds. */
  async function playOn(played: PlayedSong, tenths: number) {
    await played.pass(tenths / 10, (frame) => {
      const { position, padReturn, arrangement } = played;
      const next = arrangement[position.itemIndex + 1];
      // Without a way back both are 0, and no position lies between them.
      const { fromSec = 0, toSec = 0 } = padReturn ?? {};
      const isLedBack = position.planSec >= fromSec && position.planSec < toSec;
      // On the way back from a pad, the recording's own way into the next item plays, if it is long enough.
      const isRecorded = next && startSecOf(next) >= toSec - fromSec;
      // With a way back from 4 to 8 and part 2 next, plan second 6 should sound as 18 - (8 - 6) =
      // 16. Part 0 starts at 2, too early for a lead of 4 s, so there the plain position holds.
      const sec = isLedBack && isRecorded ? startSecOf(next) - (toSec - position.planSec) : position.recordingSec;
      expect(frame / RATE).toBeCloseTo(sec, 1);
    });
  }
  const steps = fc.array(fc.tuple(operation, fc.integer({ min: 1, max: 40 })), { maxLength: 10 });

  it('plays what it says it plays', () =>
    fc.assert(
      fc.asyncProperty(steps, fc.boolean(), async (asked, fromPad) => {
        const played = play(0, 1, 3, 2);
        played.setPadFile(PAD);
        if (fromPad) played.setPad('item-0', PAD);
        played.play(0);
        // Nine seconds are enough to reach the hold, so the release below really leads back from
        // the pad.
        if (fromPad) await playOn(played, 90);
        played.releasePad();
        for (const [[, ask], tenths] of asked) {
          ask(played);
          await playOn(played, tenths);
        }
      }),
      { numRuns: RUNS },
    ));

  it('goes on without a break into every order that it says it can follow', () =>
    fc.assert(
      fc.asyncProperty(steps, orders, fc.nat(3), async (asked, order, part) => {
        const played = play(0, 1, 3, 2);
        played.play(0);
        for (const [[, ask], tenths] of asked) {
          ask(played);
          await playOn(played, tenths);
        }
        await playOn(played, 3);
        // While paused, fading or holding, `joinsOn` is true for any order, which says nothing
        // about a break in the music.
        if (!played.isSounding || played.isHoldingPad) return;
        const { arrangement, fixedItemCount } = played;
        // Keeps just the items reported as fixed and puts a new one after them, which must
        // therefore always join.
        const changed = [...arrangement.slice(0, fixedItemCount), item(part, 'new')];
        // A count past the order's end means nothing can follow the last item, so no order is sure
        // to join and only the random one is tried.
        for (const items of fixedItemCount > arrangement.length ? [order] : [changed, order]) {
          const joins = played.joinsOn(items);
          if (items === changed) expect(joins).toBe(true);
          const dips = played.dips();
          played.setArrangement(items);
          expect(played.dips() === dips).toBe(joins);
          // After a dip the music has to start again, so there is no unbroken playing left to
          // check.
          if (!joins) return;
          await playOn(played, 10);
        }
      }),
      { numRuns: RUNS },
    ));
});
