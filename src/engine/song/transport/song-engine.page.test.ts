/*
 * Plays songs in a real page and checks, to the frame, which stretch of the recording comes out
 * where. The cases hand a request through play to playWhole in the page and get back runs of
 * sound: at is a frame of the output, from and to are frames of the recording. One page serves all
 * cases, so it opens before the first and closes after the last.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../../testing/real-page';
import type { SongPlay } from '../testing/engine-page';

let real: RealPage<typeof import('../testing/engine-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('../testing/engine-page.ts', import.meta.url));
});
afterAll(() => real.close());

const play = (asked: SongPlay) => real.module.evaluate(({ playWhole }, what) => playWhole(what), asked);

/** The frame of the output on which the first run begins; its rise ends 256 frames later. */
const START = 3840;
const RISE = 256;
/** Bars of 96000 frames, the first part being recorded from the second one on. */
const BAR = 96_000;
/**
 * At a jump the two sides cross over 1440 frames, 720 on either side of the bar line.
 */
const HALF_JOIN = 720;
const HOLD = 8192;

describe('a whole song, to the frame', () => {
  it('plays on where it was recorded on, and crosses with the bar line in the middle where it jumps', async () => {
    const { band, drums, failures } = await play({ parts: [0, 1, 0], seconds: 11 });
    // Parts 0 and 1 follow each other in the recording and make one run of four bars; only the
    // return to part 0 jumps, at 3840 + 384000 = 387840.
    const jump = START + 4 * BAR;
    expect(band).toEqual([
      { at: START + RISE - 1, from: BAR + RISE - 1, to: 5 * BAR - HALF_JOIN + 1 },
      { at: jump + HALF_JOIN - 1, from: BAR + HALF_JOIN - 1, to: expect.any(Number) },
    ]);
    expect(drums).toEqual(band);
    expect(failures).toEqual([]);
  });

  it('clicks on its beats, and before them when it is counted in', async () => {
    const { band, clicks } = await play({ parts: [0, 2], seconds: 8, countInBars: 1 });
    expect(band[0]?.at).toBe(START + BAR + RISE - 1);
    expect(clicks.length).toBeGreaterThan(12);
    for (const [beat, at] of clicks.entries()) expect(Math.abs(at - START - (beat * BAR) / 4)).toBeLessThanOrEqual(1);
  });

  it('clicks as fast as it plays, and keeps its drums level with what another key moves', async () => {
    const { clicks } = await play({ parts: [0, 2], seconds: 6, tempoPercent: 5 });
    // Read at another speed, a sound rings a few frames ahead of itself.
    for (const [beat, at] of clicks.entries()) {
      expect(Math.abs(at - START - HOLD - (beat * BAR) / 4 / 1.05)).toBeLessThanOrEqual(12);
    }
    const { band, drums } = await play({ parts: [0], seconds: 3, key: 2 });
    expect(drums[0]).toMatchObject({ at: START + HOLD + RISE - 1, from: BAR + RISE - 1 });
    expect(band).toEqual([]);
  });

  it('plays from a new place, and in a new order without a break', async () => {
    const { band } = await play({
      parts: [0, 1],
      seconds: 9,
      later: [
        [1, 'seek', 0.5],
        [1.5, 'order', 0, 2],
      ],
    });
    // The seek lands half a second, a quarter of a bar, into part 0 and rises afresh; the new
    // order then takes over at that part's end with a join instead of a rise.
    expect(band.map(({ from, to }) => [from, to])).toEqual([
      [BAR + RISE - 1, expect.any(Number)],
      [1.25 * BAR + RISE - 1, 3 * BAR - HALF_JOIN + 1],
      [5 * BAR + HALF_JOIN - 1, expect.any(Number)],
    ]);
  });
  it('goes into another key without leaving out or repeating a frame', async () => {
    const { band, drums } = await play({ parts: [0], seconds: 4, later: [[2, 'key', 2]] });
    expect(drums).toEqual([{ at: START + RISE - 1, from: BAR + RISE - 1, to: expect.any(Number) }]);
    // The shifted frames are no whole numbers, if they are heard here at all.
    const turn = BAR - START + HOLD;
    // The key changes at output frame 96000, when the recording stands at 188160; the unshifted
    // band must last 8192 frames more, past 196352, yet end before the drums do.
    expect(band[0]?.to).toBeGreaterThan(BAR + turn);
    expect(band[0]?.to).toBeLessThan(drums[0]?.to ?? 0);
  });
});
