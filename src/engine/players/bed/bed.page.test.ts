/*
 * Plays beds in a real page and judges them by the sound that comes out and the lines they log.
 * The sound files are made once in the page's folder, and the tests share them and the page while
 * they run side by side. A callback given to `evaluate` runs in the page: it takes its helpers
 * from the page's module and its values as arguments, and it answers plain data that the
 * expectations outside can compare. Each test tears its bed down before it answers.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeSteadySound, makeTone } from '../../testing/media-fixtures';
import { openRealPage, type RealPage } from '../../testing/real-page';

let real: RealPage<typeof import('./testing/bed-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/bed-page.ts', import.meta.url));
  // The value 0.3 is the level that the tests expect back at full volume. A hertz of 1000 puts ten
  // whole waves into each hundredth of a second, so the tone measures as evenly as the steady
  // sound. The short file lasts half as long as the usual crossfade of 1 second in these tests.
  await Promise.all([
    makeSteadySound(join(real.folder, 'steady.wav'), { value: 0.3, seconds: 5 }),
    makeTone(join(real.folder, 'tone.wav'), { value: 0.3, hertz: 1000, seconds: 5 }),
    makeSteadySound(join(real.folder, 'short.wav'), { value: 0.3, seconds: 0.5 }),
    makeSteadySound(join(real.folder, 'empty.wav'), { value: 0.3, seconds: 0 }),
  ]);
});
afterAll(() => real.close());

it.concurrent('plays a pool round and round, its seams as loud as its tracks', async () => {
  const heard = await real.module.evaluate(async ({ openBed, track, onDisk, loudnessOf, wait }) => {
    const tracks = [track('a', await onDisk('steady.wav')), track('b', await onDisk('tone.wav'))];
    const { player, told, record } = await openBed(tracks, { isPool: true });
    await player.start();
    await wait(100);
    const sound = await record();
    // With 5 seconds a track and a seam 3 seconds before its end, another track comes in about
    // every 2 seconds. The 7.6 seconds since the start thus hold the reports at about 0, 2, 4 and
    // 6 seconds.
    await wait(7500);
    const loudness = loudnessOf(await sound.stop());
    const { durationSec } = player.time();
    player.teardown();
    return { loudness, told, durationSec };
  });
  // Each track's seam begins 3 seconds before its end.
  const [first, second] = heard.told.map(({ id }) => id);
  // A pool is shuffled, so either track may be first; what counts is that both come, and that the
  // second lap keeps the order of the first.
  expect(new Set([first, second])).toEqual(new Set(['a', 'b']));
  expect(heard.told.slice(0, 4)).toEqual(
    [first, second, first, second].map((id) => ({ groupId: 'show', id, key: `key of ${id}` })),
  );
  expect(heard.durationSec).toBe(Number.POSITIVE_INFINITY);
  // These bounds hold for every hundredth of a second, so a dip or a swell of more than a tenth
  // within a seam fails here.
  expect(Math.min(...heard.loudness)).toBeGreaterThan(0.27);
  expect(Math.max(...heard.loudness)).toBeLessThan(0.33);
});

it.concurrent('passes over a track that is missing, and plays on to the next', async () => {
  const heard = await real.module.evaluate(async ({ openBed, track, onDisk, wait }) => {
    const tone = await onDisk('tone.wav');
    const tracks = [track('a', await onDisk('steady.wav')), track('gone', '/gone.wav'), track('c', tone)];
    const { player, said } = await openBed(tracks);
    await player.start();
    // The seam out of the first track begins at about 2 seconds, and the one out of the third
    // would follow at about 4. Stopping at 3.8 keeps that later seam out of the lines.
    await wait(3800);
    player.teardown();
    return said({ 'track-failed': ['trackId'], 'track-now': ['reason', 'id', 'index'], 'seam-gap': ['waitedFor'] });
  });
  // The missing track is found out before the first one starts, so the seam goes straight to the
  // third. Its index is 2, not 1: a track that is passed over keeps its place in the queue.
  expect(heard).toEqual(['track-failed gone', 'track-now start a 0', 'seam-gap playing', 'track-now seam c 2']);
});

it.concurrent('plays on after a track that is over before the seam that brings it in', async () => {
  const heard = await real.module.evaluate(async ({ openBed, track, onDisk, wait }) => {
    const tracks = [track('a', await onDisk('steady.wav')), track('b', await onDisk('short.wav'))];
    const { player, said } = await openBed(tracks);
    await player.start();
    const told = () => said({ 'track-now': ['reason', 'id'] });
    // Asks again every 50 ms instead of waiting a fixed time, and gives up after about 10 seconds,
    // so that a bed that got stuck fails on the comparison below.
    for (let waited = 0; waited < 10_000 && told().length < 3; waited += 50) await wait(50);
    player.teardown();
    return told();
  });
  // The third line is the one that matters: the half-second track has run out within its own
  // crossfade, and the bed still finds its way back to the first.
  expect(heard).toEqual(['track-now start a', 'track-now seam b', 'track-now seam a']);
});

it.concurrent.each(['gone.wav', 'empty.wav'])(
  'falls silent, and says so once, when its only track is %s',
  async (file) => {
    const heard = await real.module.evaluate(async ({ openBed, track, wait }, file) => {
      const { player, said } = await openBed([track('bad', `/${file}`)]);
      await player.start();
      const isSaid = () => said({ 'all-tracks-failed': [] }).length > 0;
      for (let waited = 0; waited < 10_000 && !isSaid(); waited += 50) await wait(50);
      // Leaves time for a second `all-tracks-failed` to turn up, which the exact list below would
      // not allow.
      await wait(200);
      player.teardown();
      return said({ 'track-failed': ['trackId'], 'all-tracks-failed': ['tracks'], unmounted: ['reason', 'track'] });
    }, file);
    // The track fails twice before the bed gives up: a single failure is not yet the end of the
    // only track.
    expect(heard).toEqual(['track-failed bad', 'track-failed bad', 'all-tracks-failed 1', 'unmounted unknown bad']);
  },
);

it.concurrent.each([1, 2])('sounds again once the disk with its %i tracks can be read', async (count) => {
  // Each case has a file of its own, because the cases run at the same time in one page and a
  // blocked route would otherwise reach into the other's test.
  const file = `back-${count}.wav`;
  await makeSteadySound(join(real.folder, file), { value: 0.3, seconds: 5 });
  await real.page.route(`**/${file}*`, (route) => route.abort());
  // A handle keeps the playing bed in the page between two calls, since the route has to be opened
  // again from out here while the bed is trying.
  const playing = await real.module.evaluateHandle(
    async ({ openBed, track }, { file, count }) => {
      // The query gives the tracks different URLs for one file, and the `*` at the end of the
      // route's pattern covers them all.
      const tracks = Array.from({ length: count }, (_, at) => track(`${at}`, `${location.origin}/${file}?${at}`));
      const opened = await openBed(tracks);
      await opened.player.start();
      return opened;
    },
    { file, count },
  );
  await real.page.waitForTimeout(300);
  await real.page.unroute(`**/${file}*`);
  const heard = await playing.evaluate(async ({ player, output, said }, { measureLevels, wait }) => {
    // The time stays at 0 until a track really plays, so this waits for the bed to recover by
    // itself; nothing here starts it again.
    for (let waited = 0; waited < 5000 && player.time().currentSec === 0; waited += 50) await wait(50);
    await wait(200);
    const levels = await measureLevels(output, 1);
    player.teardown();
    return { levels, over: said({ 'all-tracks-failed': [] }) };
  }, real.module);
  // The empty list matters as much as the level: 300 ms without the disk must not make the bed
  // give up its tracks.
  expect(heard).toEqual({ levels: [expect.closeTo(0.3, 2)], over: [] });
});

it.concurrent('begins with the first track that a pool without any is given', async () => {
  const heard = await real.module.evaluate(async ({ openBed, track, onDisk, measureLevels, wait }) => {
    const { player, told, output, said } = await openBed([], { isPool: true });
    await player.start();
    const added = player.appendTracks([track('a', await onDisk('steady.wav'))]);
    // The id alone makes a track known, so the same id with another URL adds nothing.
    const again = player.appendTracks([track('a', 'anywhere')]);
    await wait(500);
    const levels = await measureLevels(output, 2);
    player.teardown();
    return { added, again, told: told.map(({ id }) => id), levels, said: said({ 'no-downloaded-tracks': [] }) };
  });
  expect(heard).toEqual({
    added: 1,
    again: 0,
    told: ['', 'a'],
    levels: [expect.closeTo(0.3, 2), expect.closeTo(0.3, 2)],
    said: ['no-downloaded-tracks'],
  });
});

it.concurrent('stops, goes on and takes its levels without a click, also in the middle of a seam', async () => {
  const heard = await real.module.evaluate(async ({ openBed, track, onDisk, measureLevels, clickOf, wait }) => {
    const steady = await onDisk('steady.wav');
    const { player, output, record, said } = await openBed([track('a', steady)]);
    const fader = player.levelFader();
    const clicks: Record<string, number> = {};
    const levels: Record<string, number | undefined> = {};
    // Records from 50 ms before the act until 150 ms after it, so that the edge lies inside the
    // recording. The act is not awaited, as a start or a fade may answer later. The level is
    // measured after the recording, once the change has settled.
    async function hear(name: string, act: () => unknown) {
      const sound = await record();
      await wait(50);
      void act();
      await wait(150);
      clicks[name] = clickOf(await sound.stop());
      [levels[name]] = await measureLevels(output, 1);
    }
    await hear('start', player.start);
    await hear('half', () => fader.setLevel(0.5));
    await hear('faded', () => player.fadeOut(0.1, 0));
    await hear('back', () => player.fadeIn(0.1));
    // The first loop makes sure that the track is well on its way, as the second would otherwise
    // end at once on a time still below 1. The second then sees the time fall back, when the track
    // has come in over itself. Another 300 ms lies within the crossfade of 1 second.
    while (player.time().currentSec < 2.1) await wait(10);
    while (player.time().currentSec > 1) await wait(10);
    await wait(300);
    await hear('paused', player.pause);
    await hear('resumed', player.start);
    await hear('placed', () => player.setPlacement({ main: 'left', splitTrack: 'stereo' }));
    await hear('over', player.teardown);
    return { clicks, levels, said: said({ 'track-now': ['reason'] }) };
  });
  // The fader's 0.5 of 0.3. It has to come back after the fade, the pause and the new placement,
  // so none of them may reset the level.
  const half = expect.closeTo(0.15, 2);
  expect(heard.levels).toEqual({
    start: expect.closeTo(0.3, 2),
    half,
    faded: 0,
    back: half,
    paused: 0,
    resumed: half,
    placed: half,
    over: 0,
  });
  // A hard edge would be 0.15.
  for (const click of Object.values(heard.clicks)) expect(click).toBeLessThan(0.05);
  // There is no third line: pausing and going on within the seam neither starts a track anew nor
  // begins another seam.
  expect(heard.said).toEqual(['track-now start', 'track-now seam']);
});

it.concurrent('moves off a track that dies while it is paused, without a sound', async () => {
  const heard = await real.module.evaluate(async ({ openBed, track, onDisk, measureLevels, wait }) => {
    const { player, output, said } = await openBed([
      track('gone', '/gone.wav'),
      track('b', await onDisk('steady.wav')),
    ]);
    // Gives the missing track time to fail while the bed has not been started; the measurement
    // after it shows that moving on makes no sound.
    await wait(300);
    const before = await measureLevels(output, 1);
    await player.start();
    await wait(100);
    const after = await measureLevels(output, 1);
    player.teardown();
    return { before, after, said: said({ 'track-now': ['reason', 'id'] }) };
  });
  // The second track is told with the reason `start`, not `seam`, because nothing sounded before
  // it.
  expect(heard).toEqual({ before: [0], after: [expect.closeTo(0.3, 2)], said: ['track-now start b'] });
});
