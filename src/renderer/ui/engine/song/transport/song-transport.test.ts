/*
 * Plays a made-up song through the test player on fake timers and checks which stretches of the
 * recording sound, in recording seconds. Frame runs are turned into "from-to" strings so that an
 * order of sections can be read off directly.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PlayedRun, playSong, RATE } from '../testing/played-song';
import { songOf, type TestSection } from '../testing/random-songs';

// The player's timers must be faked before a test starts it; the real ones come back after each
// test.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Four bars of two seconds each, the first at 2 s of the recording. */
const section: TestSection = { bars: 4, pickupBeats: 0, sung: false, lastWordSec: 0, tailSec: 0 };
const song = songOf([section, section, section, section]);
/**
 * The id follows from the part, so an order that repeats a part needs an id of its own for the
 * repeat.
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
  runs
    .filter(({ count }) => count > 300)
    .map(({ from, count }) => [from, from + count].map((frame) => Number((frame / RATE).toFixed(1))).join('-'));

describe('a song', () => {
  it('plays its order to the end, and says so once', async () => {
    const played = play(0, 2);
    played.play(0);
    // Each section lasts 4 × 2 = 8 s. Part 0 runs from 2 to 10; part 2 starts two sections later,
    // at 2 + 16 = 18, and ends at 26.
    expect(secondsOf(await played.pass(25))).toEqual(['2-10', '18-26']);
    expect(played.told).toEqual(['ended']);
    expect([played.isPlaying, played.position.planSec]).toEqual([false, 20]);
  });
});
