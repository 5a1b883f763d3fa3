/*
 * Plays through the real application on a real desktop and judges by a recording of the projector
 * and the speakers. Rows are stored straight into the application's database, playback is started
 * through the page of its controller, and `followSession` notes when each slide was told of. The
 * notes and the recording both use the clock of `Date.now`, so a slide's span can be cut out of
 * film and sound. Desktop and application are shared by the tests, which therefore run one after
 * the other. Without the right to open the desktop, nothing is started and the tests are skipped.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { mediaUrlFor } from '../src/shared/files/media-address';
import type { WindowRole } from '../src/shared/ipc/define';
import type { PlaybackApiOf } from '../src/shared/ipc/surfaces';
import type { PreparedSlide } from '../src/shared/playback/prepared-slide';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { addOwnMedia, readOwnMedia } from './support/content/own-media';
import { makeRoadMedia, SOUND_LEVEL } from './support/content/road-media';
import { storeRows } from './support/content/stored-rows';
import { makeServiceMedia, SERVICE_COLOURS, SERVICE_TONES, storeService } from './support/content/sunday-service';
import { openRealDesktop, type RealDesktop } from './support/room/real-desktop';
import { recordRoom } from './support/room/record-room';
import { coloursSeen, darkestSeen, levelsHeard, type Span, toneHeard } from './support/room/room-facts';

// Only root may start an X server with outputs of its own.
const mayOpenDesktop = process.getuid?.() === 0;
let folder: string;
let desktop: RealDesktop;
let application: LaunchedApplication;

// The desktop comes first, because the application needs its environment to open windows there.
beforeAll(async () => {
  if (!mayOpenDesktop) return;
  folder = mkdtempSync(join(tmpdir(), 'whole-road-'));
  desktop = await openRealDesktop();
  application = await launchApplication({ headless: false, environment: desktop.environment });
});

// The application goes before the desktop that its windows are on. Whatever `beforeAll` didn't get
// to is undefined here and left out.
afterAll(async () => {
  await application?.stop();
  await desktop?.close();
  if (folder) rmSync(folder, { recursive: true });
});

/** What the session told: a slide has the stage, or is on its way there; null at the end. */
interface Told {
  readonly atMs: number;
  /**
   * The group's id while a slideshow runs, so a change between its pictures looks like no change.
   */
  readonly slideId: string | null;
  /**
   * False from the start of a transition until the slide has taken over.
   */
  readonly hasStage: boolean;
}

/** Answers how to read what the session tells from now on. */
async function followSession(controller: Page): Promise<() => Promise<Told[]>> {
  await controller.evaluate(() => {
    const api: PlaybackApiOf<WindowRole> = window.playbackApi;
    const told: Told[] = [];
    const tell = (slide: PreparedSlide | null, hasStage: boolean) =>
      told.push({ atMs: Date.now(), slideId: slide && (slide.groupId ?? slide.id), hasStage });
    // The listeners stay in the page and fill an array there; the function that is answered
    // fetches a copy of it at each call. It has to be set up before playback starts, or the first
    // slides are missing.
    api.on('playback:slide-change', ({ slide }) => tell(slide, true));
    api.on('playback:transition-start', ({ nextSlide }) => tell(nextSlide, false));
    api.on('playback:state-update', (state) => {
      // The state is sent again and again; the end is noted once.
      if (state?.transitionState === 'waiting_final' && told.at(-1)?.slideId !== null) tell(null, false);
    });
    Object.assign(window, { told });
  });
  return () => controller.evaluate(() => Reflect.get(window, 'told'));
}

/** When the slide has the stage to itself. */
function spanOf(slideId: string, told: readonly Told[]): Span {
  // Told that the film has the stage at 4000, the loop is on its way at 8000 and has the stage at
  // 9000, the film's span is 4000 to 8000 and the loop's begins at 9000. The second of crossfade
  // belongs to neither. The null at the end closes the span of the last slide.
  const from = told.findIndex((one) => one.slideId === slideId && one.hasStage);
  const to = told.findIndex((one, at) => at > from && one.slideId !== slideId);
  // A slide that was never told of gets NaN, and no picture lies in such a span, so its colours
  // come out empty and the comparison fails.
  return [told[from]?.atMs ?? Number.NaN, told[to]?.atMs ?? Number.NaN];
}

/** On a busy machine, the room changes this long after the session has told of it, or before the test hears of it. */
const APART_MS = 800;

/**
 * 0.01, a tenth of the level that the files are made with.
 */
const SILENCE = SOUND_LEVEL / 10;

test.skipIf(!mayOpenDesktop)('a service is seen and heard as it was planned, without a gap', async () => {
  const controller = await application.page('index.html');
  const files = await makeServiceMedia(folder);
  const { playlistId, parts } = storeRows(application.profile, (repositories) => storeService(repositories, files));
  const readTold = await followSession(controller);
  await controller.evaluate((start) => window.playbackApi.start(start), { playlistId });
  // The middle of the projector's upper edge. The first picture, which is red, stands there before
  // `play` is called; its second digit is left open, as the red may come out slightly darker.
  await vi.waitFor(() => expect(desktop.colorAt(1920 + 640, 5)).toMatch(/#F.0000/), 30_000);

  // Begun before `play`, so that the first change is recorded too.
  const recording = await recordRoom(desktop);
  const startMs = Date.now();
  await controller.evaluate(() => window.playbackApi.play());
  // The parts take about 27 seconds (2+2+5+5+6+4+3), less the overlaps, so a minute leaves room
  // for a slow machine.
  await vi.waitFor(async () => expect((await readTold()).at(-1)?.slideId).toBeNull(), {
    timeout: 60_000,
    interval: 500,
  });
  const { film, sound } = await recording.stop();
  const told = await readTold();

  const seenAndHeard = parts.map(({ slideId, hertz }) => {
    const [fromMs, toMs] = spanOf(slideId, told);
    const span: Span = [fromMs + APART_MS, toMs - APART_MS];
    // Black belongs to no part. It is in the palette so that a dark moment shows up as one colour
    // too many.
    const colours = coloursSeen(film, span, ['#000000', ...SERVICE_COLOURS]);
    // A silent part keeps its null, which is also what is expected of it.
    return { slideId, colours, hertz: hertz && toneHeard(sound, span, SERVICE_TONES) };
  });
  expect(seenAndHeard).toEqual(parts.map((part) => ({ ...part, colours: new Set(part.colours) })));

  const endMs = told.at(-1)?.atMs ?? Number.NaN;
  // Covers the changes too. The darkest planned colour has 160 as its brightest channel, and
  // halfway through a crossfade of two full colours about 127 is left, so a picture below 100 is a
  // gap.
  expect(darkestSeen(film, [startMs, endMs - APART_MS])).toBeGreaterThan(100);

  // The words' span ends when the film is told of, so its end serves as the beginning of the film.
  const [wordsMs, filmMs] = spanOf(parts[1]?.slideId ?? '', told);
  // The letters are white.
  expect(darkestSeen(film, [wordsMs + APART_MS, filmMs - APART_MS])).toBeGreaterThan(230);

  // The two parts before the film are silent. In 20 ms, each of the service's tones has whole
  // waves: 5 at 250 Hz, 11 at 550.
  expect(Math.max(...levelsHeard(sound, [startMs, filmMs - APART_MS], 20))).toBeLessThan(SILENCE);
  const sounding: Span = [filmMs + APART_MS, endMs - APART_MS];
  // Short windows find short holes: from the film to the end, not even 20 ms may be silent.
  expect(Math.min(...levelsHeard(sound, sounding, 20))).toBeGreaterThan(SILENCE);
  // Longer windows even out small swings and show whether the level holds at 0.08 to 0.12. It
  // should do so in a crossfade as well, where two sounds at half their level add up to 0.05 +
  // 0.05.
  const levels = levelsHeard(sound, sounding, 200);
  expect(Math.min(...levels)).toBeGreaterThan(SOUND_LEVEL * 0.8);
  expect(Math.max(...levels)).toBeLessThan(SOUND_LEVEL * 1.2);
});

test.skipIf(!mayOpenDesktop)('a projector whose page crashes turns black at once', async () => {
  const controller = await application.page('index.html');
  const playlistId = storeRows(application.profile, ({ playlists }) => {
    const { id } = playlists.create({ title: 'Blue' });
    playlists.addSlide({ playlistId: id, layers: { v: 1, visual: { kind: 'color', color: '#0000ff' } } });
    return id;
  });
  await controller.evaluate((start) => window.playbackApi.start(start), { playlistId, confirmed: true });
  await vi.waitFor(() => expect(desktop.colorAt(1920 + 640, 5)).toBe('#0000FF'), 30_000);
  const output = await application.page('output.html');
  // Runs before the crash, so the very first pictures after it are on the film.
  const recording = await recordRoom(desktop);
  const startMs = Date.now();
  // A crashed page gives no answer.
  void (await output.context().newCDPSession(output)).send('Page.crash').catch(() => undefined);
  await vi.waitFor(() => expect(desktop.colorAt(1920 + 640, 5)).toBe('#000000'), 10_000);
  // Records on for a second, in case something else appears after the black.
  await pause(1000);
  const { film } = await recording.stop();
  // White is looked for but not expected: an empty page flashing up on the projector would fail
  // here. Blue must be there, as it was still showing when the recording began.
  expect(coloursSeen(film, [startMs, Date.now()], ['#ffffff', '#0000ff', '#000000'])).toEqual(
    new Set(['#0000ff', '#000000']),
  );
  // The next test uses the same application and starts something else.
  await controller.evaluate(() => window.playbackApi.stop());
});

test.skipIf(!mayOpenDesktop)('the first change of key leaves no hole in the music', async () => {
  const controller = await application.page('index.html');
  const path = join(folder, 'single.mp3');
  await makeRoadMedia(path, { hertz: 850, seconds: 20 });
  const file = await readOwnMedia(path);
  const fileId = storeRows(application.profile, (repositories) => file && addOwnMedia(repositories, file)) ?? '';
  const item = { fileId, mediaType: 'audio', mediaUrl: mediaUrlFor(fileId) };

  const recording = await recordRoom(desktop);
  const started = await controller.evaluate((start) => window.corvaneAPI.playback.startSingle(start), {
    item,
    confirmed: true,
  });
  expect(started).toEqual({ success: true });
  // Taken once the start has been answered; the check below leaves out another 800 ms for the
  // sound to arrive.
  const startMs = Date.now();
  await pause(2000);
  await controller.evaluate((keyTempo) => window.corvaneAPI.playback.setKeyTempo(keyTempo), {
    keyOffset: 2,
    playbackRate: 1,
  });
  const changedMs = Date.now();
  await pause(2000);
  const { sound } = await recording.stop();

  // One span across the change, so a hole of 20 ms before, during or after it is found. It ends at
  // 1900 ms because the recording is stopped after 2000.
  expect(Math.min(...levelsHeard(sound, [startMs + APART_MS, changedMs + 1900], 20))).toBeGreaterThan(SILENCE);
  // A semitone multiplies the frequency by the twelfth root of two, so two of them turn 850 Hz
  // into about 954.
  const twoUp = 850 * 2 ** (2 / 12);
  const toneIn = (span: Span) => toneHeard(sound, span, [850, twoUp]);
  // The second look begins a whole second after the change, when the new key must have reached the
  // speakers.
  expect([toneIn([changedMs - 500, changedMs]), toneIn([changedMs + 1000, changedMs + 1900])]).toEqual([850, twoUp]);
});
