/*
 * Runs media players in a real browser page and checks what can be heard, seen and read from them
 * there. One page is opened for all tests, and the sound and video files they play are written
 * into its folder first. Each test sends a function into that page, where it opens a player,
 * drives it, records its output and hands plain data back to the expectations in Node. As such a
 * function runs in the page, it sees nothing of the test around it but the arguments passed along.
 * The page outlives each test, so what a test patches on elements, prototypes or routes must not
 * leak into the next.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest';
import { makeClockSound, makeClockVideo, makeSteadySound } from '../../testing/media-fixtures';
import { type Colour, presentedColours } from '../../testing/presented-colours';
import { openRealPage, type RealPage } from '../../testing/real-page';

/**
 * Shared by all tests and set once in beforeAll. The type parameter is only the type of the page
 * module, whose exports arrive as the first argument of each function that is evaluated.
 */
let real: RealPage<typeof import('./testing/media-page')>;

beforeAll(async () => {
  // The page has to be open first, since the files go into the folder that comes with it. The
  // files don't depend on one another and are made side by side.
  real = await openRealPage(new URL('./testing/media-page.ts', import.meta.url));
  await Promise.all([
    makeSteadySound(join(real.folder, 'steady.wav'), { seconds: 10, value: 0.5 }),
    makeSteadySound(join(real.folder, 'long.wav'), { seconds: 200, value: 0.5 }),
    makeClockSound(join(real.folder, 'clock.wav'), { seconds: 3 }),
    makeClockVideo(join(real.folder, 'clock.mp4'), { seconds: 3, blueFromSec: 1.5 }),
  ]);
});
afterAll(() => real.close());

// The cases run at the same time, as each of them listens for seven seconds. An endTime of 0 cuts
// nothing off: that case expects the same laps from 0 to 3 as the whole file.
it.concurrent.each([
  ['a whole file', { file: 'clock.wav', kind: 'audio' }, { from: 0, to: 3, lapSec: 3 }],
  ['a file whose trim is empty', { file: 'clock.wav', kind: 'audio', endTime: 0 }, { from: 0, to: 3, lapSec: 3 }],
  [
    'a part of one',
    { file: 'clock.wav', kind: 'audio', startTime: 0.5, endTime: 2.5 },
    { from: 0.5, to: 2.5, lapSec: 2 },
  ],
  ['a video', { file: 'clock.mp4', kind: 'video' }, { from: 0, to: 3, lapSec: 3 }],
] as const)(
  'laps %s without a gap, a jump of level, or a lost beat',
  { timeout: 30_000 },
  async (_, { file, kind, ...slide }, lap) => {
    // The case's values go in as the second argument, because the function can't reach them from
    // the page.
    const heard = await real.module.evaluate(
      async ({ openPlayer, onDisk, clockOf, wait }, { file, kind, slide }) => {
        const { player, record } = await openPlayer({ mediaUrl: await onDisk(file), loop: true, ...slide }, { kind });
        const sound = await record();
        await player.start();
        // Seven seconds hold two seams for laps of 3 s, at 3 and 6, and three for laps of 2 s, at
        // 2, 4 and 6. That is why at least two seams are asked for below.
        await wait(7000);
        const clock = clockOf(await sound.stop());
        player.teardown();
        return clock;
      },
      { file, kind, slide },
    );
    // A busy computer joins two laps late; what is lost must pass for the beat that it is.
    expect(heard.quietMs).toBeLessThan(50);
    expect(heard.loudest).toBeLessThan(0.15);
    expect(heard.seams.length).toBeGreaterThanOrEqual(2);
    // A seam leaves the end of one lap and enters the start of the next. A precision of 1 allows
    // 0.05 s either way.
    for (const seam of heard.seams) {
      expect(seam.from).toBeCloseTo(lap.to, 1);
      expect(seam.to).toBeCloseTo(lap.from, 1);
    }
    // The first one is heard only from where its sound has come in.
    for (const { lapSec } of heard.seams.slice(1)) expect(Math.abs(lapSec - lap.lapSec)).toBeLessThan(0.05);
  },
);

it('crosses the laps of a loop at one level, and takes the slide’s own level in the middle of it', async () => {
  const heard = await real.module.evaluate(async ({ openPlayer, onDisk, measureLevels, reach, wait }) => {
    // With an end at 5 s and a crossfade of 2 s, the seam spans 3 to 5 s. The start at 1.5 s and
    // the stop at 3.5 s put both the plain sound and the first quarter of the seam into the
    // recording.
    const slide = { mediaUrl: await onDisk('steady.wav'), endTime: 5, loop: true, loopCrossfade: 2 };
    const { player, record, output } = await openPlayer({ ...slide, loopBlend: 'equal-gain' });
    await player.start(1.5);
    const sound = await record();
    await reach(player, 3.5);
    // Leaves out the first samples, a tenth of a second at 44.1 kHz, so that the sound's coming in
    // doesn't count as a dip in level.
    const samples = (await sound.stop()).subarray(4410);
    const fader = player.levelFader?.();
    // The fader is moved while both laps sound, so its level has to act on their sum. The waits of
    // 30 ms let the change settle before it is measured.
    fader?.setLevel(0);
    await wait(30);
    const muted = await measureLevels(output, 1);
    fader?.setLevel(0.5);
    await wait(30);
    const half = await measureLevels(output, 1);
    await wait(1000);
    // More than a second after 3.5 s the old lap would tell over 4.5 s. A time between 2 and 3 s
    // shows that the new lap, which began at 0 when the seam did, is now the one that counts.
    const { currentSec } = player.time();
    const later = await measureLevels(output, 1);
    player.teardown();
    // Finds the lowest and the highest sample by reduce, as spreading seconds of samples into
    // Math.min could exceed the number of arguments an engine takes. The inner function passes on
    // two values only, because reduce also hands over the index and the array.
    const range = [Math.min, Math.max].map((pick) => samples.reduce((most, sample) => pick(most, sample)));
    return { range, muted, half, later, currentSec };
  });
  // An equal-gain blend has shares that add up to one: a quarter of the way in, 0.75 × 0.5 + 0.25
  // × 0.5 is still 0.5. A seam that dipped or swelled would leave this band.
  expect(heard.range[0]).toBeGreaterThan(0.48);
  expect(heard.range[1]).toBeLessThan(0.52);
  // The sound of 0.5 at a fader level of 0.5 gives 0.25, and still does a second later, so the
  // seam doesn't write over the slide's own level. A precision of 1.5 allows about 0.016.
  expect([heard.muted, heard.half, heard.later]).toEqual([0, 0.25, 0.25].map((level) => [expect.closeTo(level, 1.5)]));
  expect(heard.currentSec).toBeGreaterThan(2);
  expect(heard.currentSec).toBeLessThan(3);
});

it('is silent from its first moment when a crossfade is to bring it in', async () => {
  const heard = await real.module.evaluate(async ({ openPlayer, onDisk, clickOf, wait }) => {
    const { player, record } = await openPlayer({ mediaUrl: await onDisk('steady.wav') });
    const fader = player.levelFader?.();
    // Recording begins before the level is set and the player starts, so that even a single loud
    // sample at the start would be found.
    const arriving = await record();
    fader?.fadeTo(0, 0);
    await player.start();
    await wait(200);
    const silent = await arriving.stop();
    const fading = await record();
    fader?.fadeTo(1, 0.2);
    await wait(400);
    const sound = await fading.stop();
    player.teardown();
    return { loudest: Math.max(...silent), reached: sound.at(-1), click: clickOf(sound) };
  });
  // Exactly 0, not nearly: the fade to 0 takes no time and comes before the start, so nothing may
  // slip through. The later rise to 0.5 lasts 0.2 s, which keeps the steps between samples far
  // below 0.01.
  expect(heard.loudest).toBe(0);
  expect(heard.reached).toBeCloseTo(0.5, 2);
  expect(heard.click).toBeLessThan(0.01);
});

it.each([0, 0.5])('laps on when its file is gone, with a crossfade of %d s', async (loopCrossfade) => {
  // The name differs for each case, so that neither the browser's cache nor the route of the other
  // case touches this file.
  const gone = `gone-${loopCrossfade}.wav`;
  await makeClockSound(join(real.folder, gone), { seconds: 2 });
  // A handle keeps the opened player alive in the page between two calls. The route has to be set
  // from Node after the start and before the next lap is needed.
  const playing = await real.module.evaluateHandle(
    async ({ openPlayer }, slide) => {
      const opened = await openPlayer({ ...slide, mediaUrl: `${location.origin}/${slide.mediaUrl}`, loop: true });
      opened.player.setRateTrim?.(1.1);
      await opened.player.start();
      return opened;
    },
    { mediaUrl: gone, loopCrossfade },
  );
  await real.page.route(`**/${gone}`, (route) => route.abort());
  const heard = await playing.evaluate(async ({ player, container, events, record }) => {
    const sound = await record();
    // Five seconds at a speed of 1.1 take in 5.5 s of media, more than two laps of the 2 s file,
    // so laps must begin after the file can no longer be fetched.
    await new Promise((resolve) => setTimeout(resolve, 5000));
    const samples = await sound.stop();
    // Read before the teardown, while the elements of both laps are still in the container.
    const rates = [...container.querySelectorAll('audio')].map(({ playbackRate }) => playbackRate);
    player.teardown();
    return { events, rates, sounding: samples.filter((sample) => sample > 0.05).length / samples.length };
  });
  expect(heard.events).not.toContain('This media could not be played.');
  // Up to a tenth of the recording may be quiet, which leaves room for joining a lap that had to
  // be tried again but not for a lap left out.
  expect(heard.sounding).toBeGreaterThan(0.9);
  // The lap that is tried again keeps the slide's speed.
  expect(heard.rates).toEqual([1.1, 1.1]);
});

// Web Audio gives silence for media of another origin that is sent without leave to read it, while
// the element itself plays on. So the second case expects a level of 0 and yet no failure.
it.each([
  ['is heard from a server that lets its sound be placed', { 'access-control-allow-origin': '*' }, 0.5],
  ['still plays from one that doesn’t', {}, 0],
])('media of another origin %s', async (_, headers, level) => {
  const sound = await readFile(join(real.folder, 'steady.wav'));
  // Port 0 lets the system choose a free port. Another port is enough to make this another origin
  // than the page's.
  const store = createServer((_request, response) => response.writeHead(200, headers).end(sound)).listen(0);
  onTestFinished(() => void store.close());
  const mediaUrl = `http://127.0.0.1:${(store.address() as AddressInfo).port}/steady.wav`;
  const heard = await real.module.evaluate(async ({ openPlayer, measureLevels, reach }, mediaUrl) => {
    const { player, output, events } = await openPlayer({ mediaUrl });
    await player.start();
    // The time has to move on to 0.3 s in both cases, which proves that the media plays even where
    // nothing is heard.
    await reach(player, 0.3);
    const levels = await measureLevels(output, 1);
    player.teardown();
    return { levels, failed: events.includes('This media could not be played.') };
  }, mediaUrl);
  expect(heard).toEqual({ levels: [expect.closeTo(level, 2)], failed: false });
});

it('brings in a lap that stands still, though the time started anew in a pause', async () => {
  const promoted = await real.module.evaluate(async ({ createLoopController, onDisk, silentLog, wait }) => {
    const mediaUrl = await onDisk('clock.wav');
    // Two bare elements take the place of a player's laps: the live one at 2 s of its 3 s, the
    // next one at 0. Neither is ever played, so their times stand still.
    const [live, next] = [2, 0].map((currentTime) => {
      return {
        element: Object.assign(new Audio(mediaUrl), { currentTime }),
        setShare: () => undefined,
        crossTo: () => undefined,
      };
    });
    if (!live || !next) return null;
    let hasBegun = false;
    let promoted = false;
    // The controller is driven by hand here: play only notes that it was asked for, and onFrame is
    // given whatever elapsed time the test wants.
    const loop = createLoopController(
      {
        live: () => live,
        createLap: () => next,
        promote: () => {
          promoted = true;
        },
        play: () => {
          hasBegun = true;
        },
        isArmed: () => true,
        intendedPlaying: () => true,
        soundLeadSec: 0,
        log: silentLog,
      },
      { startTime: 0, endTime: null, loopBlend: 'equal-gain', fadeSecOf: () => 0.5 },
    );
    // Frames are repeated until the controller asks for the next lap, since the elements need a
    // moment to load. The time given is high, 60 s, so that the later ones start far below it.
    while (!hasBegun) {
      await wait(10);
      loop.onFrame(60_000);
    }
    loop.onPause();
    loop.onResume();
    // After the pause the elapsed time begins at 0 again. A controller that still counted from 60
    // s would find that -57 s had gone by at 3000 ms and would never bring the lap in.
    for (const elapsedMs of [0, 3000]) loop.onFrame(elapsedMs);
    loop.close();
    return promoted;
  });
  expect(promoted).toBe(true);
});

it('no longer says that it buffers once the next lap plays', async () => {
  const events = await real.module.evaluate(async ({ openPlayer, wait }) => {
    const slide = { mediaUrl: `${location.origin}/clock.wav`, loop: true, loopCrossfade: 0.5 };
    const { player, container, events } = await openPlayer(slide);
    await player.start(1.9);
    const element = container.querySelector('audio') ?? new Audio();
    // Waits for a second element that plays. While there is none, the left side is undefined,
    // which is also not false, so the loop goes on.
    while (container.querySelectorAll('audio')[1]?.paused !== false) await wait(5);
    // An own property hides the getter of the prototype, so the old lap seems to have run dry when
    // the waiting event reaches it. It is deleted below, as elements are used again by later
    // players.
    Object.defineProperty(element, 'readyState', { value: HTMLMediaElement.HAVE_CURRENT_DATA, configurable: true });
    element.dispatchEvent(new Event('waiting'));
    // The time falls from near the end of the file to its beginning once the new lap counts, and
    // that is when the buffering must be taken back.
    while (player.time().currentSec > 1.5) await wait(5);
    Reflect.deleteProperty(element, 'readyState');
    player.teardown();
    return events;
  });
  expect(events.slice(-2)).toEqual([{ buffering: true }, { buffering: false }]);
});

it.each([
  ['joins', 0],
  ['crosses', 0.5],
])('%s the pictures of two laps without a black frame', async (_, loopCrossfade) => {
  // Collects the colours shown at one point of the page while the function runs. That point lies
  // in the middle of the container, which is made 640 by 360 below.
  const colours = await presentedColours(real.page, [320, 180], () =>
    real.module.evaluate(async ({ openPlayer, onDisk, wait }, loopCrossfade) => {
      const slide = { mediaUrl: await onDisk('clock.mp4'), loop: true, loopCrossfade };
      const { player, container } = await openPlayer(slide, { kind: 'video' });
      Object.assign(container.style, { width: '640px', height: '360px' });
      // From 1.7 s the end of the 3 s film is 1.3 s away, so the 2 s of waiting take in the whole
      // seam, joined or crossed.
      await player.start(1.7);
      await wait(2000);
      player.teardown();
      container.remove();
    }, loopCrossfade),
  );
  const isShown = ([red, , blue]: Colour) => red + blue > 0;
  // The stage is black before and after.
  const shown = colours.slice(colours.findIndex(isShown), colours.findLastIndex(isShown) + 1);
  // Without this, a film that was never shown would leave the loop below with little or nothing to
  // check.
  expect(shown.length).toBeGreaterThan(10);
  // Red and blue are added because a crossing mixes them: half of each, about 128 + 128, still
  // passes 240. A blend that let the black stage through would fall below.
  for (const [red, , blue] of shown) expect(red + blue).toBeGreaterThan(240);
});

it('starts, pauses, moves, mutes and ends without a click', async () => {
  const clicks = await real.module.evaluate(async ({ openPlayer, onDisk, clickOf, wait }) => {
    const { player, record } = await openPlayer({ mediaUrl: await onDisk('steady.wav'), startTime: 1 });
    const fader = player.levelFader?.();
    const clicks: Record<string, number> = {};
    // The order matters, as each act starts from the state that the one before it left: the resume
    // needs the pause, and the second start needs the stop. The player's methods are handed over
    // bare here, so they must work without their this.
    for (const [name, act] of Object.entries({
      start: () => player.start(),
      pause: player.pause,
      resume: player.resume,
      seek: () => player.seek(5),
      'seek back': () => player.seek(2),
      mute: () => fader?.setLevel(0),
      unmute: () => fader?.setLevel(1),
      stop: player.stop,
      again: () => player.start(),
      teardown: player.teardown,
    })) {
      const sound = await record();
      await wait(50);
      // Not awaited, so that the recording goes on through the act itself, with 50 ms before it
      // and 150 ms after.
      void act();
      await wait(150);
      clicks[name] = clickOf(await sound.stop());
    }
    return clicks;
  });
  // A hard edge would be 0.5.
  for (const click of Object.values(clicks)) expect(click).toBeLessThan(0.1);
});

it('cuts from one pad to another without a click, and without a hole as long as the sound’s buffer', async () => {
  const heard = await real.module.evaluate(async ({ openPlayer, onDisk, clickOf, wait }) => {
    const pad = { mediaUrl: await onDisk('steady.wav'), padPurpose: 'talk', loop: true } as const;
    const [before, { player, output, record }] = [await openPlayer(pad), await openPlayer(pad)];
    // Makes the context claim a buffer of 100 ms. A player that waited this long between the two
    // pads would leave a hole of twice what is allowed below.
    Object.defineProperty(output.context, 'baseLatency', { value: 0.1, configurable: true });
    // Leads the first pad into the output of the second, so that one recording hears both.
    before.output.connect(output);
    await before.player.start();
    await wait(200);
    const sound = await record();
    await player.start();
    before.player.teardown();
    await wait(200);
    const samples = await sound.stop();
    player.teardown();
    Reflect.deleteProperty(output.context, 'baseLatency');
    // Turns the count of quiet samples into time: 2400 of them at 48,000 Hz are 50 ms. Anything
    // under 0.1 counts as quiet, against pads that hold 0.5.
    const holeMs = (samples.filter((sample) => sample < 0.1).length / output.context.sampleRate) * 1000;
    return { click: clickOf(samples), holeMs };
  });
  expect(heard.click).toBeLessThan(0.1);
  expect(heard.holeMs).toBeLessThan(50);
});

it('ends once a pass at the end time, and again after it has been moved back', async () => {
  const told = await real.module.evaluate(async ({ openPlayer, onDisk, reach, wait }) => {
    const slide = { mediaUrl: await onDisk('clock.wav'), startTime: 1, endTime: 1.3 };
    const { player, events } = await openPlayer(slide);
    const prepared = player.time();
    await player.start();
    await wait(600);
    // The events are copied, because the player goes on adding to the same array and the second
    // pass would otherwise show up here too.
    const once = { events: [...events], restsAt: player.time().currentSec };
    await player.seek(1.1);
    await player.start();
    await reach(player, 1.3);
    await wait(50);
    return { prepared, once, again: events };
  });
  // Before any start the time already rests at the trim's beginning, while the duration is that of
  // the whole file. The tolerance of 0.05 s lets the player stop anywhere from 1.3 to 1.4 s.
  expect(told).toEqual({
    prepared: { kind: 'media', currentSec: 1, durationSec: 3 },
    once: { events: ['ended'], restsAt: expect.closeTo(1.35, 1) },
    again: ['ended', 'ended'],
  });
});

it('plays on from where it was moved, though it ran out in that moment', async () => {
  const told = await real.module.evaluate(async ({ openPlayer, onDisk, reach, wait }) => {
    const { player, container, events } = await openPlayer({ mediaUrl: await onDisk('clock.wav') });
    await player.start(2);
    // The move is left unfinished on purpose: the pause and the ended event that follow reach the
    // player while it is still under way, and they belong to the place it has left.
    void player.seek(0.5);
    const element = container.querySelector('audio');
    element?.pause();
    element?.dispatchEvent(new Event('ended'));
    // The limit of 5 s makes a player that stays put fail on its time instead of hanging.
    await Promise.race([reach(player, 0.7), wait(5000)]);
    const { currentSec } = player.time();
    player.teardown();
    return { events, currentSec };
  });
  expect(told).toEqual({ events: [], currentSec: expect.closeTo(0.7, 0) });
});

it('plays nothing more of the place that it was moved from, though its key comes late', async () => {
  const heard = await real.module.evaluate(async ({ openPlayer, onDisk, createGainPitch, wait }) => {
    const { player, record } = await openPlayer(
      { mediaUrl: await onDisk('clock.wav'), keyOffset: 1 },
      {
        pitchEngine: {
          ...createGainPitch(),
          // A processor that holds back 120 ms of sound, so at a move it still contains some of
          // the old place. Its other methods do nothing, as neither key nor tempo changes here.
          createPitchNode: (context) => ({
            node: new DelayNode(context, { delayTime: 0.12 }),
            ready: Promise.resolve(),
            retune: () => undefined,
            close: () => undefined,
          }),
        },
      },
    );
    await player.start();
    await wait(300);
    const sound = await record();
    await player.seek(2);
    await wait(500);
    const samples = await sound.stop();
    player.teardown();
    const begins = samples.findIndex((sample) => sample > 0.05);
    // Looks only at what follows the first complete silence after the sound had begun, which is
    // where the move cut the old place off.
    const after = samples.subarray(samples.indexOf(0, begins));
    // The sound tells its second; the new one passes the old one's level as it comes in.
    const old = after.filter((sample) => sample > 0.1 && sample < 0.11).length;
    return { old: old / after.length, isNew: after.some((sample) => sample > 0.115) };
  });
  // Less than a twentieth of what follows may lie at the old level; the new sound crosses that
  // band as it comes in, so a strict 0 would be too hard.
  expect(heard).toEqual({ old: expect.closeTo(0, 1), isNew: true });
});

it('takes a move along into a pause', async () => {
  const secs = await real.module.evaluate(async ({ openPlayer, onDisk, wait }) => {
    const { player } = await openPlayer({ mediaUrl: await onDisk('steady.wav') });
    await player.start();
    // Not awaited: the time has to tell the new place at once, and the pause comes before the move
    // can be relied on to have finished.
    void player.seek(4);
    const told = player.time().currentSec;
    player.pause();
    await wait(100);
    const rests = player.time().currentSec;
    player.teardown();
    return [told, rests];
  });
  expect(secs).toEqual([4, expect.closeTo(4, 1)]);
});

it.each([null, 2.5])('lets a loop that is disarmed end with its lap, at %s', async (endTime) => {
  const told = await real.module.evaluate(async ({ openPlayer, onDisk, wait }, endTime) => {
    const { player, events } = await openPlayer({ mediaUrl: await onDisk('clock.wav'), endTime, loop: true });
    // Starts 0.4 s before the lap's end, at 2.6 s for the whole file or 2.1 s for an end at 2.5.
    // The 0.6 s of waiting thus pass the end by 0.2 s.
    await player.start((endTime ?? 3) - 0.4);
    await wait(600);
    const armed = [...events];
    await player.start((endTime ?? 3) - 0.4);
    player.setLoopArmed?.(false);
    await wait(600);
    player.teardown();
    return { armed, disarmed: events };
  }, endTime);
  expect(told).toEqual({ armed: [], disarmed: ['ended'] });
});

it('goes on from where it rests, also when it was paused in the middle of a seam', async () => {
  const heard = await real.module.evaluate(async ({ openPlayer, onDisk, measureLevels, reach, wait }) => {
    const slide = { mediaUrl: await onDisk('steady.wav'), endTime: 5, loop: true, loopCrossfade: 1 };
    const { player, output } = await openPlayer({ ...slide, loopBlend: 'equal-gain' });
    await player.start(3);
    // With an end at 5 s and a crossfade of 1 s the seam begins at 4 s, so the pause meets two
    // laps sounding at once.
    await reach(player, 4);
    player.pause();
    await wait(100);
    const rests = player.time().currentSec;
    const silence = await measureLevels(output, 1);
    await wait(300);
    const moved = player.time().currentSec - rests;
    await player.start();
    await wait(100);
    const level = await measureLevels(output, 1);
    await player.seek(2);
    await wait(100);
    const sought = await measureLevels(output, 1);
    const { currentSec } = player.time();
    player.teardown();
    return { silence, moved, level, sought, currentSec };
  });
  // Both laps go on together at 0.5 after the pause. The move to 2 s leads out of the seam, and
  // the level must then come from one lap: a second one left running would raise it.
  expect(heard).toEqual({
    silence: [0],
    moved: 0,
    level: [expect.closeTo(0.5, 1)],
    sought: [expect.closeTo(0.5, 1)],
    currentSec: expect.closeTo(2.2, 0.5),
  });
});

it('plays muted only what the browser refuses to sound, and only while it is to play', async () => {
  const told = await real.module.evaluate(async ({ openPlayer, onDisk, wait }) => {
    const { play } = HTMLMediaElement.prototype;
    const mediaUrl = await onDisk('steady.wav');
    async function refuse(refuses: (element: HTMLMediaElement) => boolean, pad = {}) {
      // A plain function, not an arrow, because the element that is to play arrives as this.
      HTMLMediaElement.prototype.play = function () {
        return refuses(this) ? Promise.reject(new DOMException('Not now', 'NotAllowedError')) : play.call(this);
      };
      const { player, container, log } = await openPlayer({ mediaUrl, ...pad });
      await player.start();
      const element = container.querySelector('audio');
      const state = {
        muted: element?.muted,
        paused: element?.paused,
        warnings: log.lines.map(({ name, payload }) => [name, payload]),
      };
      player.teardown();
      return state;
    }
    // The first player is refused only while it has sound, so it ends up playing muted and has
    // nothing to warn of. The next two are refused in either state and stay paused.
    const sound = await refuse((element) => !element.muted);
    const all = await refuse(() => true);
    const pad = await refuse(() => true, { padPurpose: 'link' });
    // Put back before the next part, which needs the browser's own answer.
    HTMLMediaElement.prototype.play = play;

    const { player, container, log } = await openPlayer({ mediaUrl });
    const started = player.start();
    // A pause right after the start makes the browser reject the pending play. That isn't a
    // refusal to sound, so the next start must be neither muted nor logged.
    player.pause();
    await started;
    await wait(100);
    await player.start();
    const element = container.querySelector('audio');
    const quick = { muted: element?.muted, paused: element?.paused, warnings: log.lines };
    player.teardown();
    return { sound, all, pad, quick };
  });
  expect(told).toEqual({
    sound: { muted: true, paused: false, warnings: [] },
    all: {
      muted: true,
      paused: true,
      warnings: [['engine.media.autoplay-refused', { slideId: 'slide-1', reason: 'Not now' }]],
    },
    pad: {
      muted: true,
      paused: true,
      warnings: [['engine.pad.play-rejected', { slideId: 'slide-1', reason: 'NotAllowedError' }]],
    },
    quick: { muted: false, paused: false, warnings: [] },
  });
});

it('says that media is broken, with numbers for the log', async () => {
  // Text under the name of a sound file: it can be fetched, but not decoded.
  await writeFile(join(real.folder, 'broken.wav'), 'no sound');
  const told = await real.module.evaluate(async ({ openPlayer, onDisk }) => {
    const { player, events } = await openPlayer({ mediaUrl: await onDisk('broken.wav') });
    await player.start();
    return { events, facts: player.describeFailure?.() };
  });
  // By the HTML standard, error code 4 means that the source isn't supported, network state 3 that
  // no source was found, and ready state 0 that nothing is known of the media. The message is the
  // browser's own, so only its type is checked.
  expect(told).toEqual({
    events: ['This media could not be played.'],
    facts: { mediaErrorCode: 4, mediaErrorMessage: expect.any(String), networkState: 3, readyState: 0 },
  });
});

// The waits in createSecondTries place its tries at 100, 500, 1500 and 3500 ms at the earliest. A
// file away for 700 ms is back by the third, while one away for 60 s outlasts them all.
it.each([
  ['plays on where it stood when its file is back in a moment', 700, []],
  ['is told to have failed when its file stays away', 60_000, ['This media could not be played.']],
] as const)('media on disk %s', async (_, awayMs, events) => {
  const playing = await real.module.evaluateHandle(async ({ openPlayer, openOwnAddresses }, awayMs) => {
    openOwnAddresses();
    // Of one address, the browser has some in hand.
    const opened = await openPlayer({ mediaUrl: `qxmedia://play/long.wav?${awayMs}` });
    await opened.player.start();
    return opened;
  }, awayMs);
  await real.page.route('**/long.wav?*', (route) => route.fulfill({ status: 404 }));
  const back = setTimeout(() => void real.page.unroute('**/long.wav?*'), awayMs);
  const heard = await playing.evaluate(async ({ player, events }) => {
    // Far ahead in a file of 200 s, so that the browser has to fetch again instead of playing what
    // it already holds.
    await player.seek(190);
    while (player.time().currentSec < 191 && events.length === 0) await new Promise((next) => setTimeout(next, 50));
    const { currentSec } = player.time();
    player.teardown();
    return { events, plays: currentSec > 190.5 };
  });
  // In the long case the timer is still pending and would otherwise take routes away during a
  // later test.
  clearTimeout(back);
  await real.page.unroute('**/long.wav?*');
  expect(heard).toEqual({ events, plays: events.length === 0 });
});

// A sound file opened as a video: the notice about the picture is the only event, and the time
// still moves on.
it('says that a film has no picture to show, and plays its sound', async () => {
  const told = await real.module.evaluate(async ({ openPlayer, onDisk, reach }) => {
    const { player, events } = await openPlayer({ mediaUrl: await onDisk('clock.wav') }, { kind: 'video' });
    await player.start();
    await reach(player, 0.1);
    player.teardown();
    return events;
  });
  expect(told).toEqual(["This video's picture could not be played."]);
});

it.each(['pause', 'stop', 'teardown'] as const)(
  'ends the start of a stream that never answers at its %s',
  async (end) => {
    // The handler neither answers nor aborts, so the request stays open for good.
    await real.page.route('**/silent.mp4', () => undefined);
    const told = await real.module.evaluate(async ({ openPlayer, wait }, end) => {
      const opened = openPlayer({ mediaUrl: `${location.origin}/silent.mp4` }, { kind: 'video', preload: false });
      const { player, events } = await opened;
      const started = player.start().then(() => 'ended');
      // The wait gives undefined, so an early value of undefined means that the start was still
      // pending after 100 ms. The same race after the act must give 'ended', which shows that no
      // caller is left hanging.
      const early = await Promise.race([started, wait(100)]);
      player[end]();
      return { early, late: await Promise.race([started, wait(1000)]), events, time: player.time().currentSec };
    }, end);
    expect(told).toEqual({ early: undefined, late: 'ended', events: [{ buffering: true }], time: 0 });
  },
);

it("sounds as the slide and the operator have it, from a split track's levels to its key", async () => {
  const heard = await real.module.evaluate(async ({ openPlayer, onDisk, measureLevels, createGainPitch, wait }) => {
    const pitchEngine = createGainPitch();
    const slide = { mediaUrl: await onDisk('steady.wav'), splitTrack: true, leftVolume: 0.4, rightVolume: 0.8 };
    const { player, container, output } = await openPlayer(slide, { pitchEngine });
    const element = container.querySelector('audio');
    async function hear() {
      await wait(50);
      const { playbackRate, preservesPitch } = element ?? new Audio();
      return { levels: await measureLevels(output, 2), playbackRate, preservesPitch };
    }
    await player.start();
    const stored = await hear();
    // Out of range on both sides: 1.5 counts as 1 and -1 as 0, so the left keeps its full 0.5 and
    // the right falls silent.
    player.setSplitTrackVolumes?.(1.5, -1);
    const instrumental = await hear();
    // The second change comes while the engine still loads for the first.
    player.applyLiveKeyTempo?.(1, 1);
    player.applyLiveKeyTempo?.(2.9, 1.2);
    // Until the processor is heard, the elements take back what the tempo does to the pitch.
    await wait(200);
    const shifted = await hear();
    player.applyLiveKeyTempo?.(-1, 0.95);
    const retuned = await hear();
    // When the processor fails, the sound goes back to its plain 0.5 and the elements keep the
    // pitch themselves again. The speed of 0.95 stays.
    pitchEngine.fail();
    const failed = await hear();
    player.setPlacement?.({ main: 'stereo', splitTrack: 'mono' });
    const placed = await hear();
    player.teardown();
    return { stored, instrumental, shifted, retuned, failed, placed };
  });
  const sound = (levels: number[], playbackRate: number, preservesPitch: boolean) => ({
    levels: levels.map((level) => expect.closeTo(level, 2)),
    playbackRate,
    preservesPitch,
  });
  // The stored levels are 0.5 × 0.4 and 0.5 × 0.8. The tempo of 1.2 is held at 1.1. Placed in
  // mono, left and right are averaged, (0.5 + 0) / 2, and both sides get 0.25.
  expect(heard).toEqual({
    stored: sound([0.2, 0.4], 1, true),
    instrumental: sound([0.5, 0], 1, true),
    shifted: sound([0.35, 0], 1.1, false),
    retuned: sound([0.2, 0], 0.95, false),
    failed: sound([0.5, 0], 0.95, true),
    placed: sound([0.25, 0.25], 0.95, true),
  });
});

it('keeps a mirror in step by its speed alone', async () => {
  const told = await real.module.evaluate(async ({ openPlayer, onDisk, measureLevels }) => {
    const options = { host: { muted: true } };
    const { player, container, output } = await openPlayer({ mediaUrl: await onDisk('steady.wav') }, options);
    const element = container.querySelector('audio') ?? new Audio();
    await player.start();
    // A trim above the range is held at 1.1, while 0, a negative number and NaN count as no trim
    // at all.
    const rates = [1, 0.95, 1.5, 0, -1, Number.NaN].map((factor) => {
      player.setRateTrim?.(factor);
      return element.playbackRate;
    });
    player.setPlaybackRate?.(1.05);
    player.setRateTrim?.(0.98);
    // Speed and trim are multiplied, 1.05 × 0.98 = 1.029, so setting one doesn't undo the other.
    rates.push(element.playbackRate);
    const levels = await measureLevels(output, 1);
    const { muted } = element;
    player.teardown();
    return { rates, levels, muted };
  });
  expect(told).toEqual({ rates: [1, 0.95, 1.1, 1, 1, 1, expect.closeTo(1.029)], levels: [0], muted: true });
});

it('hands its elements on, as new: the browser would keep those of every slide there was', async () => {
  const seen = await real.module.evaluate(async ({ openPlayer, onDisk, measureLevels, wait }) => {
    const mediaUrl = await onDisk('steady.wav');
    const { createMediaElementSource } = AudioContext.prototype;
    const levels = [];
    let taken = 0;
    // Each round would show what the one before left behind: the second sets nothing and must be
    // back at the full 0.5 on both sides, and the third silences the right side only.
    for (const changes of [{ volume: 0.5, playbackRate: 1.1 }, {}, { splitTrack: true, rightVolume: 0 }]) {
      const { player, output } = await openPlayer({ mediaUrl, ...changes });
      await player.start();
      await wait(50);
      levels.push(await measureLevels(output, 2));
      player.teardown();
      await wait(100);
      // Counts from the end of the first round on. An element can be given a source node only
      // once, so an element that is handed on has to bring its node along, and the count stays at
      // 0.
      AudioContext.prototype.createMediaElementSource = function (element) {
        taken += 1;
        return createMediaElementSource.call(this, element);
      };
    }
    AudioContext.prototype.createMediaElementSource = createMediaElementSource;
    return { taken, levels };
  });
  const pair = (left: number, right: number) => [expect.closeTo(left, 2), expect.closeTo(right, 2)];
  // The processor of the first one's tempo halves its sound.
  expect(seen).toEqual({ taken: 0, levels: [pair(0.125, 0.125), pair(0.5, 0.5), pair(0.5, 0)] });
});

it('leaves its speed behind: a bed may take its element over', async () => {
  const rates = await real.module.evaluate(async ({ openPlayer, onDisk, wait }) => {
    const { player, container } = await openPlayer({ mediaUrl: await onDisk('steady.wav'), playbackRate: 1.1 });
    const element = container.querySelector('audio') ?? new Audio();
    const played = element.playbackRate;
    player.teardown();
    // The element is cleared some time after the teardown, and its speed is back at 1 by the time
    // its address is gone.
    while (element.hasAttribute('src')) await wait(5);
    return [played, element.playbackRate];
  });
  expect(rates).toEqual([1.1, 1]);
});

it('shows a still preview as a poster that never plays', async () => {
  const told = await real.module.evaluate(async ({ openPlayer, onDisk }) => {
    const slide = { mediaUrl: await onDisk('clock.mp4'), thumbnailUrl: 'data:,poster', loop: true };
    const { player, container } = await openPlayer(slide, {
      kind: 'video',
      host: { staticPreview: true, muted: true },
    });
    await player.start();
    // Fetched before the teardown, which empties the container; the element can still be read
    // afterwards.
    const video = container.querySelector('video');
    player.teardown();
    return [video?.poster, video?.paused, container.childElementCount];
  });
  expect(told).toEqual(['data:,poster', true, 0]);
});
