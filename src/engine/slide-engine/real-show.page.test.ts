/*
 * Plays real media through the engine in a real page, which the cases share, and measures what a
 * viewer would see and hear. Callbacks given to evaluate() run in that page: they get outside
 * values as arguments and hand plain values back.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeClockVideo } from '../testing/media-fixtures';
import { presentedColours } from '../testing/presented-colours';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/real-show')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/real-show.ts', import.meta.url));
  // The film is red up to second 19 and blue for its last second, so a colour tells roughly where
  // it stands.
  await makeClockVideo(join(real.folder, 'red.mp4'), { seconds: 20, blueFromSec: 19 });
});
afterAll(() => real.close());

it('goes from video to video without a black frame, and without silence where it was told ahead', async () => {
  // A handle keeps the show and its running engine alive in the page, so that later steps work on
  // the same one.
  const show = await real.module.evaluateHandle(async ({ openShow }) => {
    const show = openShow();
    await show.engine.load(show.video('first'), '1');
    await show.engine.play();
    await show.wait(300);
    return show;
  });
  const silencesMs: number[] = [];
  const colours = await presentedColours(real.page, [640, 360], async () => {
    for (const how of ['told ahead', 'crossfade', 'untold']) {
      const silenceMs = await show.evaluate(async ({ engine, video, listen, crossfade, wait }, how) => {
        if (how === 'told ahead') await engine.preload(video(how), '1');
        // Listening starts 100 ms ahead of the change, while the slide before still sounds.
        const stopListening = await listen();
        await wait(100);
        if (how === 'crossfade') await engine.crossfadeTo(video(how), how, crossfade);
        else await engine.load(video(how), how);
        await engine.play();
        await wait(300);
        return stopListening();
      }, how);
      // A slide that nobody announced is loaded first.
      if (how !== 'untold') silencesMs.push(silenceMs);
    }
  });
  // Without this the next check could pass on nothing: Math.min() of an empty list is Infinity.
  expect(colours.length).toBeGreaterThan(10);
  // The darkest red of the frames counts, so a single black one, with a red of 0, fails the case.
  expect(Math.min(...colours.map(([red]) => red))).toBeGreaterThan(200);
  // A shorter one passes for part of the change, and a busy computer adds to it.
  expect(Math.max(...silencesMs)).toBeLessThan(60);
});

it('fades to a picture only once it is decoded, however long that takes', async () => {
  const shown = await real.module.evaluate(async ({ openShow }) => {
    const { engine, picture, crossfade, wait } = openShow();
    const isShown = () => engine.stageElement.querySelector('img') !== null;
    let endDecoding: () => void = () => undefined;
    const { decode } = HTMLImageElement.prototype;
    // Decoding now ends when endDecoding() is called, and not before. The prototype belongs to the
    // whole page, so the real method is put back below for the case that follows.
    HTMLImageElement.prototype.decode = () =>
      new Promise((resolve) => {
        endDecoding = resolve;
      });
    const landed = engine.crossfadeTo(picture('photo'), '1', crossfade);
    await wait(1000);
    const early = isShown();
    endDecoding();
    await landed;
    HTMLImageElement.prototype.decode = decode;
    return [early, isShown()];
  });
  expect(shown).toEqual([false, true]);
});

it('plays a film on that is moved back from its end, unless the session has stopped', async () => {
  const told = await real.module.evaluate(async ({ openShow }) => {
    const { engine, video, wait } = openShow();
    // Each call subscribes anew and so waits for the next end, not for one that has passed.
    const ended = () => new Promise<void>((resolve) => engine.on('media-ended', () => resolve()));
    const reported: number[] = [];
    await engine.load(video('film'), '1');
    void engine.play(19.7);
    await ended();
    // Subscribed after the first end, so the first time noted is one reported after the move back
    // to 19.
    engine.on('media-time', ({ currentSec }) => reported.push(currentSec));
    await engine.seek(19);
    await ended();
    engine.pause();
    await engine.seek(5);
    await wait(300);
    return { playedFrom: reported[0], restsAt: engine.time().currentSec };
  });
  // A precision of 0 allows less than half a second either way. The rest at 5 is exact, because
  // nothing may have moved in the 300 ms after the seek.
  expect(told).toEqual({ playedFrom: expect.closeTo(19, 0), restsAt: 5 });
});
