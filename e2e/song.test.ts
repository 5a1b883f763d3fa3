/*
 * Plays a shortened song on a desktop with its own sound, records it, and compares the recording
 * with the mix the song should give. Setup leaves one sound device, so that it is clear where the
 * browser plays. The test holds the song at zero until the outputs are split and the recording
 * runs, then plays it with one jump and one key change. Everything after the recording stops is
 * arithmetic on two channels: the band on the left, the click on the right.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import letTheDayGoDown from '../service/content/songs/scores/let-the-day-go-down.json';
import { naturalContent } from '../src/shared/songs/slide/natural-content';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { addLandedSong, type LandedSong, landSong } from './support/content/landed-song';
import { storeRows } from './support/content/stored-rows';
import { openRealDesktop, type RealDesktop } from './support/room/real-desktop';
import { recordRoom } from './support/room/record-room';
import {
  beginningOf,
  differingSec,
  inOrder,
  mixOf,
  onsetsOf,
  quietestOf,
  RATE,
  semitonesBetween,
} from './support/room/song-sound';

// Only root may start an X server with outputs of its own.
const mayOpenDesktop = process.getuid?.() === 0;
let folder: string;
let desktop: RealDesktop;
let application: LaunchedApplication;
let song: LandedSong;

beforeAll(async () => {
  if (!mayOpenDesktop) return;
  folder = mkdtempSync(join(tmpdir(), 'song-'));
  song = await landSong(folder, letTheDayGoDown);
  desktop = await openRealDesktop();
  // Of two devices, the browser doesn't tell which one it plays on.
  const [stage = ''] = /^\d+(?=.*sink_name=stage)/m.exec(desktop.run('pactl', 'list', 'short', 'modules')) ?? [];
  // Here stage is the number that begins the line naming sink_name=stage: a line '23 …
  // sink_name=stage' gives '23'. The module goes before the launch, so the application finds a
  // single device.
  desktop.run('pactl', 'unload-module', stage);
  application = await launchApplication({ headless: false, environment: desktop.environment });
});

afterAll(async () => {
  await application?.stop();
  await desktop?.close();
  // Without root folder is never set, and rmSync would throw on undefined.
  if (folder) rmSync(folder, { recursive: true });
});

/** The band on the first output, and its click on the second. */
async function splitOutputs(controller: Page) {
  const rig = { layout: 'split', monitor: [], sends: {}, main: [1, 2], songMain: [1, 2], monitorLevel: 100 } as const;
  await controller.evaluate(async (split) => {
    const devices = await navigator.mediaDevices.enumerateDevices();
    // 'default' is a second name for a device that is also listed under its own id, and the rig is
    // stored under that id.
    const device = devices.find(({ kind, deviceId }) => kind === 'audiooutput' && deviceId !== 'default');
    await window.playbackApi.setAudioRigs({ rigs: { [device?.deviceId ?? '']: { name: 'Main', rig: split } } });
  }, rig);
}

/**
 * Takes the last lyric on the page and its first eight characters, just enough for 'Rest now'.
 * Without a lyric it gives undefined.
 */
const wordsOn = (page: Page) =>
  page.evaluate(() => [...document.querySelectorAll('.qx-lyric-main')].at(-1)?.textContent?.slice(0, 8));

test.skipIf(!mayOpenDesktop)('a whole song plays to the frame, through a jump and into another key', async () => {
  const controller = await application.page('index.html');
  const natural = naturalContent(song.manifest, () => crypto.randomUUID());
  // A section that isn't found is dropped without an error, so items[2] is chorus-1 only if the
  // two before it exist too.
  const items = ['intro', 'verse-1', 'chorus-1', 'outro', 'end'].flatMap(
    (section) => natural.arrangement.items.find(({ sectionId }) => sectionId === section) ?? [],
  );
  const content = { ...natural, arrangement: { ...natural.arrangement, items } };
  const arrangementId = storeRows(application.profile, (repositories) => {
    const fileId = addLandedSong(repositories, song);
    return repositories.arrangements.create({ songId: song.manifest.id, fileId, name: 'Short', content }).id;
  });
  await controller.evaluate((start) => window.corvaneAPI.playback.startArrangement(start), { arrangementId });
  const output = await application.page('output.html');
  // Starting the arrangement also starts playback, so it is held and taken back to zero before the
  // recording begins.
  await controller.evaluate(() => window.playbackApi.pause());
  await controller.evaluate(() => window.playbackApi.seekSong(0));
  await splitOutputs(controller);
  await pause(1000);

  const recording = await recordRoom(desktop);
  const heardSec = () =>
    controller.evaluate(async () => (await window.playbackApi.getState())?.mediaCurrentTimeSec ?? 0);
  // Polls every 100 ms, so the song can be slightly past the given second when this returns.
  const reaches = (sec: number) =>
    vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(sec), { timeout: 60_000, interval: 100 });
  await controller.evaluate(() => window.playbackApi.play());
  await reaches(1);
  // Tapped about a second in, during the intro, which makes the song go on with the chorus.
  await controller.evaluate((itemId) => window.playbackApi.tapSongStrip(itemId), items[2]?.id ?? '');
  await reaches(12);
  const words = await Promise.all([output, controller].map(wordsOn));
  await reaches(14);
  // Read before the key change is sent, so everything up to this second is still in the old key.
  const changedSec = await heardSec();
  await controller.evaluate((key) => window.corvaneAPI.playback.setKeyTempo(key), { keyOffset: 2, playbackRate: 1 });
  await vi.waitFor(
    async () =>
      expect(await controller.evaluate(() => window.playbackApi.getState())).toMatchObject({ isPlaying: false }),
    { timeout: 60_000, interval: 500 },
  );
  const { left: band, right: click } = (await recording.stop()).sound;
  expect(words).toEqual(['Rest now', 'Rest now']);

  // The jump passes over verse-1, so the expected sound is put together without it.
  const played = items.filter(({ sectionId }) => sectionId !== 'verse-1');
  const { sound, jumpsAtSec } = inOrder(mixOf(song.sums), song.manifest, played);
  // Brings the mix to the level at which the song is played: with a gain of 0.5, each sample
  // doubles.
  const expected = sound.map((sample) => sample / song.manifest.audio.coreTierGain);
  // The first onset in each gives a rough offset between them: frame 50,000 in the recording
  // against 2,000 in the mix makes 48,000.
  const begins = beginningOf(expected, band, (onsetsOf(band)[0] ?? 0) - (onsetsOf(expected)[0] ?? 0));
  const heard = band.subarray(begins);
  // Turns seconds into frames. subarray gives a view of the same samples, not a copy.
  const part = (samples: Float32Array, fromSec: number, toSec: number) =>
    samples.subarray(Math.round(fromSec * RATE), Math.round(toSec * RATE));

  const differing = differingSec(part(expected, 0, changedSec), heard);
  // Up to the key change, the recording may differ from the mix only at the jumps, each reported
  // 0.1 s early: a jump at 8 s is expected as 7.9.
  expect(differing).toEqual(jumpsAtSec.filter((sec) => sec < changedSec).map((sec) => sec - 0.1));

  const beatFrames = (song.manifest.msPerGridBeat / 1000) * RATE;
  // Beats are left as fractions of a frame, so rounding doesn't add up over the song. At 500 ms a
  // beat, 10 seconds hold 20 beats, the last at 9.5 s.
  const beats = Array.from({ length: Math.floor((changedSec * RATE) / beatFrames) }, (_, beat) => beat * beatFrames);
  const clicks = onsetsOf(part(click.subarray(begins), 0, changedSec));
  // A beat counts as hit if a click begins within one frame of it.
  const onBeat = beats.filter((beat) => clicks.some((frame) => Math.abs(frame - beat) <= 1));
  // A call that is spoken meanwhile hides a few.
  expect(onBeat.length / beats.length).toBeGreaterThan(0.8);

  // Starts two seconds after the change, to compare four seconds in which the new key has settled.
  const inNewKey = [changedSec + 2, changedSec + 6] as const;
  expect(semitonesBetween(part(expected, ...inNewKey), part(heard, ...inNewKey))).toBe(2);
  const aroundChange = [changedSec, changedSec + 3] as const;
  // A gap in the sound during the change would pull the quietest moment far below that of the mix;
  // down to half is allowed.
  expect(quietestOf(part(heard, ...aroundChange))).toBeGreaterThan(quietestOf(part(expected, ...aroundChange)) / 2);
});
