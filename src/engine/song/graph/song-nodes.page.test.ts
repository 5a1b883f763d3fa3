/*
 * Checks the song's audio graph by its sound: each test has a helper module render or play in a
 * real page and compares the numbers that come back. One page is opened before the tests, shared
 * by them and closed at the end. The first group measures the level at each output for several
 * layouts; the later tests follow samples, delay and pitch through the key stage.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../../testing/real-page';
import type { GraphPlay } from '../testing/graph-page';
import type { BuiltStem } from './built-song';

let real: RealPage<typeof import('../testing/graph-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('../testing/graph-page.ts', import.meta.url));
});
afterAll(() => real.close());

const stem = (group: string, pitched = true, channels = 2): BuiltStem => ({ group, pitched, channels });
const bass = stem('bass', true, 1);
const drums = stem('drums', false);
const vocals = stem('vocals');

describe('a song on the outputs of a device', () => {
  // The first three levels belong to the stems in order, the last two to the click and the calls.
  // So the band sums to 0.01 + 0.02 + 0.04 = 0.07, and a monitor with both cues gets 0.1 + 0.2 =
  // 0.3.
  const play = (changes: Partial<GraphPlay>): GraphPlay => ({
    stems: [drums, bass, vocals],
    levels: [0.01, 0.02, 0.04, 0.1, 0.2],
    ...changes,
  });

  it.each<[string, GraphPlay, levels: number[], laidOut?: number | null]>([
    ['plays in stereo without its cues', play({}), [0.07, 0.07]],
    [
      'lets everybody hear the cues that are auditioned, at one level in every mix',
      play({ makeUpGain: 1.25, audition: { click: true, calls: false } }),
      [0.07 * 1.25 + 0.049, 0.07 * 1.25 + 0.049],
    ],
    [
      'keeps the cues on the monitor, away from the master',
      play({ rig: { monitor: [3] }, outputs: 4, master: 0.5 }),
      [0.035, 0.035, 0.3],
      3,
    ],
    ['is off with its master', play({ rig: { monitor: [3] }, outputs: 4, master: 0 }), [0, 0, 0], 3],
    [
      'sends groups to outputs of their own, and sums two of them on one',
      play({ rig: { monitor: [3], sends: { drums: 4, bass: 4 } }, outputs: 4 }),
      [0.04, 0.04, 0.3, 0.03],
      4,
    ],
    ['sums the band on a main of one output', play({ rig: { songMain: [3] }, outputs: 4 }), [0, 0, 0.07], 2],
    [
      'is silent where an output is not open, and moves nothing onto the others',
      play({ rig: { monitor: [3], sends: { drums: 4 } }, outputs: 4, opened: 2 }),
      [0.06, 0.06],
      4,
    ],
  ])('%s', async (_what, played, levels, laidOut = null) => {
    const heard = await real.module.evaluate(({ levelsOf }, song) => levelsOf(song), played);
    expect(heard.laidOut).toBe(laidOut);
    expect(heard.levels.slice(0, levels.length)).toEqual(levels.map((level) => expect.closeTo(level, 4)));
    // Outputs beyond the listed ones must be exactly 0, so sound that strays onto another output
    // fails the case.
    expect(heard.levels.slice(levels.length).filter((level) => level !== 0)).toEqual([]);
  });
});

it('plays every stem from the very frame it is told, and the sum of their samples bit for bit', async () => {
  const heard = await real.module.evaluate(({ playRamps }, stems) => playRamps(stems, 0), [drums, bass, vocals, drums]);
  expect(heard).toEqual({ late: 0, wrongAt: -1, latency: 0 });
});

it('holds what another key leaves alone back by exactly as much as the rest', async () => {
  // Only unpitched stems play here: the stage delays them but leaves their samples alone, so they
  // can still be compared bit for bit.
  const heard = await real.module.evaluate(({ playRamps }, stems) => playRamps(stems, 2), [drums, drums]);
  expect(heard).toEqual({ late: 8192, wrongAt: -1, latency: 8192 });
});

it('takes another key while it sounds without a gap or a click', async () => {
  const heard = await real.module.evaluate(({ changeLive }) =>
    changeLive([
      [2, 0],
      [-1, 0],
    ]),
  );
  // The first change brings the stage in and with it the delay; the second finds it in place and
  // adds none.
  expect(heard.latencies).toEqual([0, 8192]);
  expect(heard.loudest).toBeGreaterThan(0.4);
  expect(heard.quietest).toBeGreaterThan(0.3);
  expect(heard.sharpest).toBeLessThan(0.01);
});

it('stays in tune while its tempo changes', async () => {
  // The stage has to undo the deck's speed from the same frame on: a rate of 1.1 left uncorrected
  // is about 165 cents sharp, far over the 50 allowed.
  const { cents } = await real.module.evaluate(({ changeLive }) =>
    changeLive([
      [0, 10],
      [0, 4],
    ]),
  );
  // Each change is over within a fiftieth of a second.
  expect(cents.filter((off) => Math.abs(off) > 50)).toEqual([]);
});
