/*
 * Plays slides, group layers, pads and absent songs in a browser page and checks what is seen,
 * heard, told and logged. One page serves the whole run, and its folder holds the few media files
 * that the tests fetch by name. Each test hands functions to the page, where the helper module
 * builds a player, and gets plain values back to compare out here. Because the page is shared, a
 * test that blocks an address uses one of its own or lifts the block again, and players are torn
 * down before their results are judged.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeClockVideo, makeSteadySound } from '../../testing/media-fixtures';
import { type Colour, presentedColours } from '../../testing/presented-colours';
import { openRealPage, type RealPage } from '../../testing/real-page';

/**
 * Typed by the helper module, so the functions handed to the page can take its exports as their
 * first argument.
 */
let real: RealPage<typeof import('./testing/backdrop-page')>;
/**
 * Nothing is drawn in it, but it states its size: 40 by 30 is what the first-frame events must
 * report.
 */
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>';

beforeAll(async () => {
  // The page has to be open first, since its folder is where the files are written.
  real = await openRealPage(new URL('./testing/backdrop-page.ts', import.meta.url));
  const file = (name: string) => join(real.folder, name);
  // The steady 0.3 is the base of every level expected below: 0.3 at full volume, 0.15 at a volume
  // of 0.5. The clock is red for its first half and blue from 1.5 seconds on, which makes its laps
  // countable.
  await Promise.all([
    makeSteadySound(file('steady.wav'), { value: 0.3, seconds: 10 }),
    makeClockVideo(file('clock.mp4'), { seconds: 3, blueFromSec: 1.5 }),
    writeFile(file('broken.mp4'), 'no video'),
    writeFile(file('here.svg'), PICTURE),
  ]);
});
afterAll(() => real.close());

it('loops a video that is shorter than its crossfades, without ever showing black', async () => {
  const colours = await presentedColours(real.page, [320, 180], () =>
    real.module.evaluate(async ({ openSlide, onDisk, wait }) => {
      const backdrop = {
        kind: 'video',
        mediaUrl: await onDisk('clock.mp4'),
        loopCrossfadeSec: 0,
        fileId: 'v',
      } as const;
      const { player, container } = await openSlide({
        mediaType: 'audio',
        mediaUrl: await onDisk('steady.wav'),
        audioBackdrop: backdrop,
      });
      await player.start();
      await wait(7000);
      player.teardown();
      container.remove();
    }),
  );
  // A green below 50 rules out the white page, and a sum above 0 rules out the black slot. If
  // nothing matches, both searches give -1, the slice is empty and the count of laps below fails.
  const isShown = ([red, green, blue]: Colour) => green < 50 && red + blue > 0;
  // The page is white at first, the slot black before and after.
  const shown = colours.slice(colours.findIndex(isShown), colours.findLastIndex(isShown) + 1);
  // Between red and blue the two channels make up for one another, as in 128 + 128 = 256. A dip
  // towards black would lower the sum, and 240 leaves a little room for rounding.
  for (const [red, , blue] of shown) expect(red + blue).toBeGreaterThan(240);
  // A lap begins where red climbs past 128, and the first colour counts because its missing
  // predecessor is taken as 0. Laps of three seconds laid end to end would begin at 0, 3 and 6
  // within the seven seconds; a fourth needs laps that overlap.
  const laps = shown.filter(([red], at) => red > 128 && (shown[at - 1]?.[0] ?? 0) <= 128);
  expect(laps.length).toBeGreaterThanOrEqual(4);
});

it.each([
  ['never answers', 'silent.mp4'],
  ['is broken', 'broken.mp4'],
  ['has no picture', 'steady.wav'],
])('sounds at once and goes on while its video %s', async (_, file) => {
  // The handler neither answers nor aborts, so the request stays open. The other two rows ask for
  // files that this pattern doesn't match.
  await real.page.route('**/silent.mp4', () => undefined);
  const heard = await real.module.evaluate(async ({ openSlide, onDisk, measureLevels, wait }, file) => {
    const { player, events, output } = await openSlide({
      mediaType: 'audio',
      mediaUrl: await onDisk('steady.wav'),
      audioBackdrop: { kind: 'video', mediaUrl: `${location.origin}/${file}`, loopCrossfadeSec: 0, fileId: 'v' },
    });
    // Only the start is timed, so a start that waited for the silent video would show up here.
    const startedAt = performance.now();
    await player.start();
    const startMs = performance.now() - startedAt;
    await wait(300);
    const levels = await measureLevels(output, 1);
    player.teardown();
    return { startMs, levels, events };
  }, file);
  // No events means neither a picture's size nor an error sentence: the failing video stays
  // unnoticed by the slide.
  expect(heard).toEqual({ startMs: expect.any(Number), levels: [expect.closeTo(0.3, 2)], events: [] });
  expect(heard.startMs).toBeLessThan(1000);
});

// Each row names what comes first, the refused request or the word that the file has landed, and
// then the log lines expected from it.
it.each([
  ['refusal', ['engine.audio-backdrop.image-failed', 'engine.audio-backdrop.landed']],
  // The next try finds it.
  ['landing', []],
])('draws a late picture once it has landed, with the %s told first', async (first, lines) => {
  // The test itself decides when the request fails. The promise runs its function at once, so the
  // real resolver is in place before anything can call it.
  let refuse: () => void = () => undefined;
  const toRefuse = new Promise<void>((resolve) => {
    refuse = resolve;
  });
  // The row's name in the query gives each case an address of its own, so neither can profit from
  // what the other loaded.
  const mediaUrl = `/here.svg?${first}`;
  await real.page.route(`**${mediaUrl}`, (route) => toRefuse.then(() => route.abort()));
  // The slide stays in the page behind a handle, because a player and its elements can't be copied
  // out. Later steps go on with the same one.
  const opened = await real.module.evaluateHandle(
    ({ openSlide }, mediaUrl) =>
      openSlide({ mediaType: 'stems', audioBackdrop: { kind: 'image', mediaUrl, fit: 'cover', fileId: 'late' } }),
    mediaUrl,
  );
  const land = (fileId: string) => opened.evaluate(({ player }, fileId) => player.backdropLanded?.(fileId), fileId);
  // Another file's landing must not count: the expected lines hold one landing at most, the
  // picture's own.
  await land('another');
  // Here the word comes while the first request is still held back, so the refusal arrives after
  // the landing.
  if (first === 'landing') await land('late');
  refuse();
  if (first === 'refusal') {
    // The first log line shows that the refusal has got through. The image must then exist but be
    // hidden: a missing one would give undefined, not false.
    const isSeen = opened.evaluate(async ({ container, said }) => {
      while (said().length === 0) await new Promise((resolve) => setTimeout(resolve, 20));
      return container.querySelector('img')?.checkVisibility({ visibilityProperty: true });
    });
    expect(await isSeen).toBe(false);
  }
  // The block has to go before the landing is told, or the new request would be aborted as well.
  await real.page.unroute(`**${mediaUrl}`);
  if (first === 'refusal') await land('late');

  const told = await opened.evaluate(async ({ player, events, container, said }) => {
    // The first event is the size of the picture, told once it is drawn.
    while (events.length === 0) await new Promise((resolve) => setTimeout(resolve, 20));
    const drawn = container.firstElementChild;
    const isSeen = container.querySelector('img')?.checkVisibility({ visibilityProperty: true });
    // Landing again after the picture is up must leave the very same element in place, so nothing
    // flickers.
    player.backdropLanded?.('late');
    const stays = container.firstElementChild === drawn;
    player.teardown();
    return { events, isSeen, stays, said: said(), left: container.childElementCount };
  });
  expect(told).toEqual({ events: [{ width: 40, height: 30 }], isSeen: true, stays: true, said: lines, left: 0 });
});

it('plays a video on once its disk can be read again', async () => {
  // Aborted requests stand in for a disk that can't be read, until the route is lifted below.
  await real.page.route('**/clock.mp4?away', (route) => route.abort());
  const opened = await real.module.evaluateHandle(async ({ openSlide }) => {
    const mediaUrl = `${location.origin}/clock.mp4?away`;
    const audioBackdrop = { kind: 'video', mediaUrl, loopCrossfadeSec: 0, fileId: 'v' } as const;
    const slide = await openSlide({ mediaType: 'stems', audioBackdrop });
    // Starting has to resolve although the video can't be loaded yet.
    await slide.player.start();
    return slide;
  });
  await real.page.unroute('**/clock.mp4?away');
  const told = await opened.evaluate(async ({ player, container, said }) => {
    // A position past 0.2 seconds proves that it plays and hasn't merely loaded. Without a video
    // the number is NaN, and the comparison is false.
    const playsOn = () => Number(container.querySelector('video')?.currentTime) > 0.2;
    // Gives up after 100 turns of 50 ms, so a video that never recovers ends in a failed
    // expectation rather than a hanging test.
    for (let waited = 0; waited < 5000 && !playsOn(); waited += 50) {
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    const isPlaying = playsOn();
    player.teardown();
    return { isPlaying, said: said() };
  });
  expect(told).toEqual({ isPlaying: true, said: expect.not.arrayContaining(['engine.audio-backdrop.video-failed']) });
});

it('shows the still of a video that is still to come', async () => {
  const colours = await presentedColours(real.page, [320, 180], () =>
    real.module.evaluate(async ({ openSlide, wait }) => {
      // The still is a plain green data address that needs no file, while the video's own file
      // isn't among those written at the start.
      const thumbnailUrl = `data:image/svg+xml,${encodeURIComponent(
        '<svg xmlns="http://www.w3.org/2000/svg" width="1920" height="1080"><rect width="100%" height="100%" fill="#0f0"/></svg>',
      )}`;
      const film = { kind: 'video', mediaUrl: '/to-come.mp4', loopCrossfadeSec: 0, fileId: 'v', thumbnailUrl } as const;
      const { player, container } = await openSlide({ mediaType: 'stems', audioBackdrop: film });
      await player.start();
      await wait(500);
      player.teardown();
      container.remove();
    }),
  );
  // A precision of -1 allows a difference of less than 5 in each channel. One such colour among
  // all that were presented is enough.
  expect(colours).toContainEqual([expect.closeTo(0, -1), expect.closeTo(255, -1), expect.closeTo(0, -1)]);
});

it('draws a video that failed after it was seen once its file has landed anew, and not before', async () => {
  const told = await real.module.evaluate(async ({ openSlide, onDisk, wait }) => {
    const mediaUrl = await onDisk('clock.mp4');
    const audioBackdrop = { kind: 'video', mediaUrl, loopCrossfadeSec: 0, fileId: 'v' } as const;
    const { player, container, events } = await openSlide({ mediaType: 'stems', audioBackdrop });
    player.backdropLanded?.('v');
    while (events.length === 0) await wait(10);
    const video = container.querySelector('video');
    // Compares the element itself, since a video drawn anew would look the same.
    const isSame = () => container.querySelector('video') === video;
    // From here to the last comparison nothing is awaited, so no timer or load can replace the
    // element in between.
    player.backdropLanded?.('v');
    const shown = isSame();
    // As often as it is tried.
    for (let tries = 0; tries < 5; tries += 1) video?.dispatchEvent(new Event('error'));
    const failed = isSame();
    // The same call as before, but now after the failure, and this time the element must be
    // another one.
    player.backdropLanded?.('v');
    const landed = isSame();
    player.teardown();
    return { shown, failed, landed };
  });
  expect(told).toEqual({ shown: true, failed: true, landed: false });
});

it('draws the background of a saved song anew only when it is another', async () => {
  const told = await real.module.evaluate(async ({ openSong }) => {
    const red = { kind: 'color', colour: 'red' } as const;
    const blue = { kind: 'color', colour: 'blue' } as const;
    const { player, container, saved, save } = await openSong(red);
    const first = container.firstElementChild;
    // A copy with equal contents: the background has to be compared by value for the element to
    // stay.
    save({ ...red });
    const stays = container.firstElementChild === first;
    save(blue);
    // Lists every div, so a red one left beneath the blue would show.
    const colours = [...container.querySelectorAll('div')].map(({ style }) => style.backgroundColor);
    player.teardown();
    return { stays, colours, saved };
  });
  // Both saves must reach the song, also the one that changed nothing on the stage.
  const saved = ['red', 'blue'].map((colour) => ({ kind: 'color', colour }));
  expect(told).toEqual({ stays: true, colours: ['blue'], saved });
});

it('shows a sound without a picture to the operator alone', async () => {
  const shown = await real.module.evaluate(async ({ openSlide }) => {
    const operator = { role: 'controller', operatorArtwork: true } as const;
    const slide = { mediaType: 'audio', thumbnailUrl: '/here.svg' };
    const colour = { audioBackdrop: { kind: 'color', colour: 'rgb(0, 0, 255)' } } as const;
    const pad = { padPurpose: 'link', backgroundColor: 'rgb(0, 128, 0)', sharedBackgroundGroup: 'pads' } as const;
    const looks = [];
    // In turn: artwork for the operator, the same for anyone else, a colour of its own, that
    // colour where the slides share a background, a pad that keeps its colour even so, and a slide
    // with words.
    for (const [changes, host] of [
      [slide, operator],
      [slide, {}],
      [{ ...slide, ...colour }, operator],
      [{ ...slide, ...colour, sharedBackgroundGroup: 'pads' }, operator],
      [{ ...slide, ...pad }, operator],
      [{ ...slide, textContent: 'Welcome' }, operator],
    ] as const) {
      const { player, container } = await openSlide(changes, host);
      const element = container.querySelector<HTMLElement>('img, div');
      // Gives null when nothing is drawn, else the colour, else the class name; a div with neither
      // gives an empty string.
      looks.push(element && (element.style.backgroundColor || element.className));
      player.teardown();
    }
    return looks;
  });
  // The last one shows its words alone.
  expect(shown).toEqual(['audio-slide-artwork', null, 'rgb(0, 0, 255)', null, 'rgb(0, 128, 0)', '']);
});

it("keeps a slideshow's picture and music up, and leaves the music out of a muted window", async () => {
  const told = await real.module.evaluate(async ({ openGroup, onDisk, visual, measureLevels, wait }) => {
    const audio = {
      source: 'stock_pool',
      pool: null,
      tracks: [{ id: 'a', url: await onDisk('steady.wav'), key: 'G' }],
      mediaUrl: null,
      title: '',
      artworkImage: null,
      volume: 0.5,
      crossfadeSeconds: 4,
    } as const;
    const image = visual({ type: 'image', mediaUrl: '/here.svg' });
    const results = [];
    for (const muted of [false, true]) {
      // The muted window builds no bed, so it tells no track, takes no new ones and falls back to
      // elapsed time.
      const { player, events, output, told, slide, context } = openGroup({ visual: image, audio }, { muted });
      if (!player) throw new Error('The group has a picture and music.');
      await player.prepare(slide, context);
      await player.start();
      await wait(100);
      const [level] = await measureLevels(output, 1);
      // The group's volume of 0.5 gives 0.3 × 0.5 = 0.15; raising the level to 1 brings back the
      // full 0.3.
      player.setBedLevel(1);
      await wait(50);
      const [louder] = await measureLevels(output, 1);
      // The helper names its group "show", so only these tracks are meant for it; the ones for
      // another group must answer 0.
      const added = player.appendTracks([{ id: 'b', url: '/b.wav', key: null }], 'show');
      const others = player.appendTracks([{ id: 'c', url: '/c.wav', key: null }], 'another');
      player.teardown();
      results.push({
        level,
        louder,
        added,
        others,
        told,
        events,
        hasVisual: player.hasVisual,
        kind: player.time().kind,
      });
    }
    // Music alone still makes a player, though one without a picture, while a group with neither
    // gives null.
    const bare = openGroup({ audio }).player;
    const bareHasVisual = bare?.hasVisual;
    bare?.teardown();
    return { results, empty: openGroup({}).player, bareHasVisual };
  });
  const same = { others: 0, events: [{ width: 40, height: 30 }], hasVisual: true };
  expect(told).toEqual({
    results: [
      {
        ...same,
        level: expect.closeTo(0.15, 2),
        louder: expect.closeTo(0.3, 2),
        added: 1,
        told: [{ groupId: 'show', id: 'a', key: 'G' }],
        kind: 'media',
      },
      { ...same, level: 0, louder: 0, added: 0, told: [], kind: 'elapsed' },
    ],
    empty: null,
    bareHasVisual: false,
  });
});

it('plays the music of a video that has its own, in place of what was recorded with it', async () => {
  const told = await real.module.evaluate(async ({ openSlide, onDisk, measureLevels, wait }) => {
    const slide = {
      mediaType: 'video',
      mediaUrl: await onDisk('clock.mp4'),
      volume: 0.5,
      loop: true,
      textContent: 'Hi',
    };
    const music = { mediaUrl: await onDisk('steady.wav'), title: null, fileId: 'music' };
    const results = [];
    for (const host of [{}, { muted: true }]) {
      const { player, output, container } = await openSlide({ ...slide, audioBackground: music }, host);
      await player.start();
      await wait(300);
      const [level] = await measureLevels(output, 1);
      const { kind, durationSec } = player.time();
      // The length must be the video's 3 seconds and not the 10 of the music. The fader keeps its
      // 0.5 in the muted window too, where only the output is silent.
      results.push({ level, kind, durationSec, text: container.textContent, fader: player.levelFader?.()?.level() });
      player.teardown();
    }
    return results;
  });
  const same = { kind: 'media', durationSec: 3, text: 'Hi', fader: 0.5 };
  expect(told).toEqual([
    { ...same, level: expect.closeTo(0.15, 2) },
    { ...same, level: 0 },
  ]);
});

it('holds a pad, lap after lap, for the length of its slide', async () => {
  const told = await real.module.evaluate(async ({ openSlide }) => {
    const pad = { mediaType: 'audio', padPurpose: 'talk', loop: true, frameDuration: 30 } as const;
    const { player, events, said } = await openSlide({ ...pad, mediaUrl: 'data:audio/wav,broken' });
    // Turns the rejection into text that can leave the page; a seek that succeeded would not match
    // the expected sentence.
    const refusal = await player.seek(3).catch(String);
    await player.start();
    // The sound is broken, so the 30 seconds can only come from the slide's own duration.
    const { durationSec } = player.time();
    player.teardown();
    const takesVocals = player.setSplitTrackVolumes !== undefined;
    return { events, refusal, durationSec, takesVocals, said: said() };
  });
  expect(told).toEqual({
    events: expect.arrayContaining(['This pad could not be played.']),
    refusal: expect.stringContaining('PadPlayer is not seekable'),
    durationSec: 30,
    takesVocals: false,
    said: expect.arrayContaining(['engine.pad.load-failed']),
  });
});

it('says at each Play that a song isn’t on this computer, over its background', async () => {
  const told = await real.module.evaluate(async ({ openSlide }) => {
    const { player, events, container } = await openSlide({
      slideType: 'song',
      mediaType: 'stems',
      audioBackdrop: { kind: 'color', colour: 'red' },
    });
    // Copied, because the list goes on growing: preparing alone must not tell anything yet.
    const early = [...events];
    await player.start();
    // A second Play, even from another position, repeats the sentence, and the time stays at 0.
    await player.start(3);
    const drawn = container.childElementCount;
    const time = player.time();
    player.teardown();
    return { early, events, time, drawn };
  });
  const sentence = 'This song is not downloaded on this computer.';
  expect(told).toEqual({
    early: [],
    events: [sentence, sentence],
    time: { kind: 'plan', currentSec: 0, durationSec: Number.POSITIVE_INFINITY },
    drawn: 1,
  });
});
