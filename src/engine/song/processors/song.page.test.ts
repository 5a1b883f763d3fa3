/*
 * Opens one real page for the whole run and has each test call functions of its module inside that
 * page; only plain results come back, to be checked here. The page must be open before the tone is
 * made, since the tone goes into the page's own folder. Making it needs `ffmpeg` on the path.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { centsBetween } from '../../pitch/testing/tone';
import { openRealPage, type RealPage } from '../../testing/real-page';

let real: RealPage<typeof import('../testing/song-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('../testing/song-page.ts', import.meta.url));
  // Half a second at 48,000 samples a second makes the 24,000 frames that the first test expects.
  const tone = ['-f', 'lavfi', '-i', 'aevalsrc=0.2*sin(2*PI*2000*t):s=48000:d=0.5', '-b:a', '256k'];
  execFileSync('ffmpeg', ['-v', 'error', ...tone, join(real.folder, 'tone.m4a')]);
});
afterAll(() => real.close());

it('reads an AAC stem from the middle exactly as from its start', async () => {
  const read = await real.module.evaluate(({ readAac }) => readAac('/tone.m4a'));
  expect(read).toMatchObject({ length: 24_000, closed: 'the stem file is closed' });
  expect(read.differs).toBeLessThan(0.0001);
  expect(read.off).toBeLessThan(0.03);
});

it('has every cue sound beside its page, and a swell that is highest after three seconds', async () => {
  const read = await real.module.evaluate(({ readCueSounds }) => readCueSounds());
  // With no decimal places, `closeTo` allows less than half a second either way: 2.6 passes and
  // 3.5 fails.
  expect(read).toEqual({ unread: [], highestSec: expect.closeTo(3, 0) });
});

it('plays a run on the very frame it is told, bit for bit', async () => {
  const played = await real.module.evaluate(({ playDeck }) => playDeck(3000));
  // The list must match whole, so a further report, such as a refusal, fails this too.
  expect(played).toEqual({ wrongAt: -1, reports: ['clock'] });
});

it.each([
  [2, 2],
  [6, -1],
])('moves %i channels by %i semitones off the audio thread, without a gap or a click', async (channels, semitones) => {
  const heard = await real.module.evaluate(({ shiftTone }, [width, key]) => shiftTone(width, key, 3), [
    channels,
    semitones,
  ] as const);
  expect(heard).toMatchObject({ told: [] });
  // A semitone is 100 cents: two up from 440 Hz must read 200, give or take 2.
  expect(Math.abs(centsBetween(heard.hz, 440) - 100 * semitones)).toBeLessThan(2);
  expect(heard.quietest).toBeGreaterThan(0.5);
  expect(heard.sharpest).toBeLessThan(0.01);
});

it('says why there is no key stage', async () => {
  const reasons = await real.module.evaluate(({ refuseStages }) => refuseStages());
  expect(reasons).toEqual([expect.stringMatching(/not a function/), expect.stringMatching(/AudioWorkletNode/)]);
});
