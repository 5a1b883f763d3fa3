/*
 * Records what each output of a sound device plays and checks that songs, click and drums go where
 * the rig sends them. A song recording is compared with sums of the song's own files, sample by
 * sample; a steady sound is judged by its level. The tests share one application, one profile and
 * one desktop and run in order: a rig that one sets stays in force for the next. The last ones
 * take devices and the whole sound server away and expect the sound to find its way back.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import letTheDayGoDown from '../service/content/songs/scores/let-the-day-go-down.json';
import { recordOutputs } from '../src/engine/testing/record-outputs';
import { mediaUrlFor } from '../src/shared/files/media-address';
import { type AudioRig, STANDARD_RIG } from '../src/shared/settings/rigs';
import type { PlannedItem } from '../src/shared/songs/plan/song-plan';
import { naturalContent } from '../src/shared/songs/slide/natural-content';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { addLandedSong, type LandedSong, landSong } from './support/content/landed-song';
import { addOwnMedia, readOwnMedia } from './support/content/own-media';
import { makeRoadMedia, SOUND_LEVEL } from './support/content/road-media';
import { storeRows } from './support/content/stored-rows';
import { openRealDesktop, type RealDesktop } from './support/room/real-desktop';
import { beginningOf, differingSec, inOrder, mixOf, onsetsOf, RATE } from './support/room/song-sound';

// Only root may start an X server with outputs of its own.
const mayOpenDesktop = process.getuid?.() === 0;
let folder: string;
let desktop: RealDesktop;
let application: LaunchedApplication;
let song: LandedSong;

/**
 * A function, because the folder is not known until the setup has run.
 */
const steadySound = () => join(folder, 'steady.wav');

/** The profile outlives a run. */
const launch = () =>
  launchApplication({
    headless: false,
    profile: join(folder, 'profile'),
    // A graph that leaves through a media element has gaps where its own device's buffers are made larger.
    environment: { ...desktop.environment, DESKTOP_SWITCHES: '--remote-debugging-port=0' },
  });

beforeAll(async () => {
  if (!mayOpenDesktop) return;
  folder = mkdtempSync(join(tmpdir(), 'outputs-'));
  song = await landSong(folder, letTheDayGoDown);
  // At 60 seconds it outlasts the waiting in the tests that play it.
  await makeRoadMedia(steadySound(), { hertz: 100, seconds: 60 });
  desktop = await openRealDesktop();
  // Done before the launch, so that the application finds the device with eight outputs as the
  // default from the start.
  desktop.run('pactl', 'set-default-sink', 'stage');
  application = await launch();
});

afterAll(async () => {
  await application?.stop();
  await desktop?.close();
  if (folder) rmSync(folder, { recursive: true });
});

/**
 * For the recorder, which runs outside the application and has to reach the same sound server. The
 * desktop's values win.
 */
const environment = () => ({ ...process.env, ...desktop.environment });

/** Wires the device with eight outputs. */
async function setRig(controller: Page, change: Partial<AudioRig>): Promise<void> {
  // The change comes last and wins: { layout: 'split' } replaces the 'interface' before it.
  const wired: AudioRig = { ...STANDARD_RIG, layout: 'interface', ...change };
  // Runs in the page, since only the browser knows the id under which it lists the device; the rig
  // is handed in as an argument.
  await controller.evaluate(async (rig) => {
    const devices = await navigator.mediaDevices.enumerateDevices();
    const stage = devices.find(({ label }) => label === 'Stage');
    const rigs = { [stage?.deviceId ?? '']: { name: 'Stage', rig } };
    // Kept in the store as well as given to the player: the last test restarts the application and
    // finds its rig again without setting it.
    await window.corvaneAPI.store.set('audio.rigs', rigs);
    await window.playbackApi.setAudioRigs({ rigs });
  }, wired);
}

/** Opens a song at its beginning, at rest. */
async function openSong(controller: Page, sections: readonly string[]): Promise<readonly PlannedItem[]> {
  const natural = naturalContent(song.manifest, () => crypto.randomUUID());
  // Filters the song's own order, so the sections play in that order however the caller lists
  // them.
  const items = natural.arrangement.items.filter(({ sectionId }) => sections.includes(sectionId));
  const content = { ...natural, arrangement: { ...natural.arrangement, items } };
  // Writes the arrangement straight into the application's database and hands back the id that the
  // page needs to start it.
  const arrangementId = storeRows(application.profile, (repositories) => {
    const fileId = addLandedSong(repositories, song);
    return repositories.arrangements.create({ songId: song.manifest.id, fileId, name: 'Short', content }).id;
  });
  await controller.evaluate((start) => window.corvaneAPI.playback.startArrangement(start), { arrangementId });
  await application.page('output.html');
  // First at rest, then back to the start: the other way round, the song would move on from zero.
  await controller.evaluate(() => window.playbackApi.pause());
  await controller.evaluate(() => window.playbackApi.seekSong(0));
  // The caller needs them to work out what the recording should contain.
  return items;
}

/**
 * The mean distance from zero, as plain samples would cancel out: 0.2 and -0.2 give 0.2 here. No
 * samples at all give NaN, which counts as silent below.
 */
const levelOf = (samples: Float32Array) => samples.reduce((sum, sample) => sum + Math.abs(sample), 0) / samples.length;

/** Plays a song for some seconds; answers what each output of the device plays, and the numbers of those that sound. */
async function hearSong(controller: Page, device: string, seconds: number) {
  // Recording begins before the song and ends before it is stopped, so the first note is in it and
  // the stopping is not.
  const stop = await recordOutputs(environment(), device);
  await controller.evaluate(() => window.playbackApi.play());
  await pause(seconds * 1000);
  const outputs = await stop();
  await controller.evaluate(() => window.playbackApi.stop());
  // Outputs are numbered from 1 as in a rig: index 7 becomes output 8. The small threshold keeps
  // traces of noise from counting as sound.
  return { outputs, sounding: outputs.flatMap((samples, at) => (levelOf(samples) > 0.0005 ? [at + 1] : [])) };
}

/** How many of the first seconds are exactly the band: with the click in it, none would be. A busy machine's sound has gaps. */
function secondsOfBand(heard: Float32Array, sums: readonly string[], items: readonly PlannedItem[]): number {
  const { sound } = inOrder(mixOf(sums), song.manifest, items);
  // Divides by the song's own gain to bring the sums to the level at which they are heard.
  const expected = sound.map((sample) => sample / song.manifest.audio.coreTierGain);
  // How much later the recording starts than the expected sound, by the first onset in each:
  // 50,000 against 2,000 makes 48,000 samples.
  const begins = (onsetsOf(heard)[0] ?? 0) - (onsetsOf(expected)[0] ?? 0);
  return [0, 1, 2, 3, 4, 5].filter((sec) => {
    const second = expected.subarray(sec * RATE, (sec + 1) * RATE);
    // Each second is lined up again on its own, starting from the rough offset. A gap therefore
    // spoils the seconds it touches and not all that follow.
    return differingSec(second, heard.subarray(beginningOf(second, heard, begins + sec * RATE))).length === 0;
  }).length;
}

/** Plays the same level on both channels for a minute. */
async function playSteady(controller: Page): Promise<void> {
  // The file goes through the same steps as a user's own media: read, entered in the database,
  // then played by its id.
  const file = await readOwnMedia(steadySound());
  const fileId = storeRows(application.profile, (repositories) => file && addOwnMedia(repositories, file)) ?? '';
  const item = { fileId, mediaType: 'audio', mediaUrl: mediaUrlFor(fileId) };
  await controller.evaluate((start) => window.corvaneAPI.playback.startSingle(start), { item, confirmed: true });
}

/** Waits until the outputs of a device play these shares of the level that the steady sound was made with. */
const heardOn = (device: string, shares: readonly number[]) =>
  vi.waitFor(
    async () => {
      // Each attempt records afresh for 300 ms, so an early one that catches the sound still
      // moving doesn't matter.
      const stop = await recordOutputs(environment(), device);
      await pause(300);
      const outputs = await stop();
      const levels = outputs.map((samples) => samples.reduce((sum, sample) => sum + sample, 0) / samples.length);
      // One decimal place means within 0.05: a share of 0.96 passes for 1, and 0.94 doesn't. The
      // number of outputs has to agree as well.
      expect(levels.map((level) => level / SOUND_LEVEL)).toEqual(shares.map((share) => expect.closeTo(share, 1)));
    },
    { timeout: 15_000, interval: 200 },
  );

/**
 * Loads a device that exists only in the sound server. The answer is the number of the module,
 * with which it can be unloaded again.
 */
const plugIn = (name: string, label: string, ...facts: readonly string[]) =>
  desktop.run(
    'pactl',
    'load-module',
    'module-null-sink',
    `sink_name=${name}`,
    'rate=48000',
    `sink_properties=device.description=${label}`,
    ...facts,
  );

test.skipIf(!mayOpenDesktop)(
  'the click and the drums have outputs of their own, and nobody else hears them',
  async () => {
    const controller = await application.page('index.html');
    // The click goes to output 3 and the drums to 8. With the band on 1 and 2, these are the four
    // expected to sound.
    await setRig(controller, { monitor: [3], sends: { drums: 8 } });
    const items = await openSong(controller, ['chorus-1', 'outro', 'end']);
    await pause(2000);
    // Nine seconds leave room for the six that are compared, wherever in the recording the song
    // begins.
    const { outputs, sounding } = await hearSong(controller, 'stage', 9);
    expect(sounding).toEqual([1, 2, 3, 8]);
    const [left = new Float32Array(), right] = outputs;
    // The mean of both channels is what the sums are compared with.
    const band = left.map((sample, at) => (sample + (right?.[at] ?? 0)) / 2);
    // The drums play on output 8, so they have to be left out of what is expected on 1 and 2.
    const sums = song.sums.filter((file) => !file.includes('drums'));
    // At least three of the six seconds must match exactly, which leaves room for gaps.
    expect(secondsOfBand(band, sums, items)).toBeGreaterThan(2);
  },
);

test.skipIf(!mayOpenDesktop)('a rig of two outputs leaves the others of a larger device silent', async () => {
  const controller = await application.page('index.html');
  await setRig(controller, { layout: 'split' });
  const items = await openSong(controller, ['chorus-1', 'outro', 'end']);
  await pause(1000);
  const { outputs, sounding } = await hearSong(controller, 'stage', 9);
  expect(sounding).toEqual([1, 2]);
  const [band = new Float32Array(), click = new Float32Array()] = outputs;
  expect(secondsOfBand(band, song.sums, items)).toBeGreaterThan(2);
  // Output 2 carries the click, so not one second may match. This also shows that the comparison
  // can tell the two apart.
  expect(secondsOfBand(click, song.sums, items)).toBe(0);
});

test.skipIf(!mayOpenDesktop)(
  'a device that names no speakers plays on its first two outputs until it goes',
  async () => {
    const controller = await application.page('index.html');
    await playSteady(controller);
    // The channels are named aux, so nothing says which is left or right.
    const rack = plugIn('rack', 'Rack', 'channels=4', 'channel_map=aux0,aux1,aux2,aux3');
    desktop.run('pactl', 'set-default-sink', 'rack');
    await heardOn('rack', [1, 1, 0, 0]);
    desktop.run('pactl', 'unload-module', rack);
    desktop.run('pactl', 'set-default-sink', 'stage');
    // The split rig of the test before still holds for this device, so the sound is on output 1
    // alone.
    await heardOn('stage', [1, 0, 0, 0, 0, 0, 0, 0]);
    await controller.evaluate(() => window.playbackApi.stop());
  },
);

test.skipIf(!mayOpenDesktop)('what plays is heard again once a sound server that has ended is back', async () => {
  const controller = await application.page('index.html');
  // Moves everything to outputs 5 and 6, where it can't be mistaken for the default place.
  await setRig(controller, { main: [5, 6], songMain: [5, 6], monitor: [] });
  await playSteady(controller);
  await heardOn('stage', [0, 0, 0, 0, 1, 1, 0, 0]);

  // It only listens to the server, which lives: nothing may interrupt the sound.
  const stop = await recordOutputs(environment(), 'stage');
  // Ends only the pactl that is a child of the application; others on the machine go on.
  desktop.run('pkill', '-x', 'pactl', '--parent', String(application.process.pid));
  await pause(3000);
  // Index 4 is output 5, one of the two that play.
  const samples = (await stop())[4] ?? new Float32Array();
  // Over these three seconds, less than a tenth may be silent.
  expect(samples.filter((sample) => sample !== 0).length / samples.length).toBeGreaterThan(0.9);

  // Now the server itself goes, and with it its devices.
  desktop.run('pactl', 'exit');
  await pause(500);
  // It ends by itself when nobody has used it for some seconds.
  desktop.run('pulseaudio', '-n', '--daemonize', '-L', 'module-native-protocol-unix');
  plugIn('main', 'Main', 'channels=2');
  plugIn('stage', 'Stage', 'channels=8');
  desktop.run('pactl', 'set-default-sink', 'stage');
  // Nothing has been started again since: it is the same playback that returns, to the same
  // outputs.
  await heardOn('stage', [0, 0, 0, 0, 1, 1, 0, 0]);
  await controller.evaluate(() => window.playbackApi.stop());
});

test.skipIf(!mayOpenDesktop)(
  'a moved main is heard elsewhere while its device is gone, and comes back with it',
  async () => {
    const controller = await application.page('index.html');
    await setRig(controller, { main: [5, 6], songMain: [5, 6], monitor: [] });
    await playSteady(controller);
    await heardOn('stage', [0, 0, 0, 0, 1, 1, 0, 0]);
    // The number of the module is at the start of the line that names the sink.
    const [stage = ''] = /^\d+(?=.*sink_name=stage)/m.exec(desktop.run('pactl', 'list', 'short', 'modules')) ?? [];
    desktop.run('pactl', 'unload-module', stage);
    // This device has two outputs, so 5 and 6 don't exist there and the sound falls to the two it
    // has.
    await heardOn('main', [1, 1]);
    plugIn('stage', 'Stage', 'channels=8');
    await heardOn('stage', [0, 0, 0, 0, 1, 1, 0, 0]);

    const devices = () => desktop.run('pactl', 'list', 'short', 'sinks').split('\n').length;
    // Two are the devices plugged in here, and the other two were made by the application while it
    // ran.
    expect(devices()).toBe(4);
    // A killed process can't clean up, so its two devices are still there afterwards.
    application.kill();
    await application.ended();
    expect(devices()).toBe(4);
    application = await launch();
    // What the run that crashed had made goes at the next start,
    await vi.waitFor(() => expect(devices()).toBe(2), 10_000);
    // No rig is set after the restart: outputs 5 and 6 come from what the profile has kept.
    await playSteady(await application.page('index.html'));
    await heardOn('stage', [0, 0, 0, 0, 1, 1, 0, 0]);
    await application.stop();
    // and what this one has made, at its end.
    expect(devices()).toBe(2);
  },
);
