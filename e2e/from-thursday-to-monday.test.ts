/*
 * Plays one church week through three tests that build on each other and must run in this order.
 * The first plans a service, arranges a song and saves both to a service started here; the second
 * signs in with a new application, downloads the plan and steers it while the screen and sound are
 * recorded; the third goes on in the window the second left open. They share the service, the
 * desktop, the application and its page through the variables set below. Sunday notes spans of
 * time as it goes and judges the recording only at the end. Without root the tests are skipped and
 * the hooks do nothing.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../service/start-service';
import { launchSignedIn, type SignedInApplication } from './support/application/signed-in';
import { arrangeSong, fetchFromStore, planSunday } from './support/content/plan-sunday';
import { roadContent, SHOWN, SOUNDS } from './support/content/road-content';
import { makeRoadMedia } from './support/content/road-media';
import { openRealDesktop, type RealDesktop } from './support/room/real-desktop';
import { recordRoom } from './support/room/record-room';
import { coloursSeen, peakHeard, type Span, tonesHeard } from './support/room/room-facts';

// Only root may start an X server with outputs of its own.
const mayOpenDesktop = process.getuid?.() === 0;
const BLUE = '#0000ff';
const YELLOW = '#ffff00';
const SAGE = '#8fbc8f';
const BLACK = '#000000';
/**
 * The candidates that each recorded moment is compared with. A colour expected further down has to
 * be in this list.
 */
const COLOURS = [BLACK, BLUE, YELLOW, SAGE, ...Object.values(SHOWN)];
/**
 * Two semitones up in equal temperament, where each semitone multiplies by 2 ** (1 / 12): 440 Hz
 * becomes about 493.9 Hz.
 */
const twoUp = (hertz: number) => hertz * 2 ** (2 / 12);
const ARRANGED = [twoUp(SOUNDS.vocals), twoUp(SOUNDS.piano)];
/**
 * Holds the plain pitches beside the raised ones, so that a song played in its old key gives
 * another result than ARRANGED.
 */
const TONES = [...Object.values(SOUNDS), ...ARRANGED];

let folder: string;
let service: Service;
let desktop: RealDesktop;
let application: SignedInApplication;
let page: Page;

beforeAll(async () => {
  if (!mayOpenDesktop) return;
  folder = mkdtempSync(join(tmpdir(), 'thursday-to-monday-'));
  // The two don't need each other, so they start side by side. The desktop has to be up before the
  // next lines, which talk to its sound server.
  [service, desktop] = await Promise.all([startService({ content: roadContent }), openRealDesktop()]);
  // Of two devices, the browser doesn't tell which one it plays on.
  const [stage = ''] = /^\d+(?=.*sink_name=stage)/m.exec(desktop.run('pactl', 'list', 'short', 'modules')) ?? [];
  // The number is the one at the start of the line that mentions the sink: a line "23
  // module-null-sink sink_name=stage" gives 23.
  desktop.run('pactl', 'unload-module', stage);
});

afterAll(async () => {
  // The application goes first, as it uses both the desktop and the service. The question marks
  // are for runs without root and for a setup that failed half way, where some of these were never
  // set.
  await application?.stop();
  await desktop?.close();
  await service?.close();
  if (folder) rmSync(folder, { recursive: true });
});

/**
 * Reads page when it is called, so it follows each new sign-in. Playwright ignores exact where the
 * name is a regular expression.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

/** Each time at another computer, which knows nothing of the last one. */
async function signInAnew(): Promise<void> {
  // On the first call there is no application yet, and nothing is stopped.
  await application?.stop();
  application = await launchSignedIn({ headless: false, environment: desktop.environment }, service);
  // From here on the helpers and tests act on the new window; the page of the stopped application
  // is of no more use.
  page = application.controller;
}

test.skipIf(!mayOpenDesktop)('on Thursday, a service is planned, and a song arranged for it', async () => {
  // Without its first character the colour serves as a file name: #0000ff becomes 0000ff.png.
  const pictures = [BLUE, YELLOW].map((colour) => ({ colour, path: join(folder, `${colour.slice(1)}.png`) }));
  await Promise.all(pictures.map(({ colour, path }) => makeRoadMedia(path, { colours: [colour] })));
  await signInAnew();
  await fetchFromStore(page);
  await planSunday(
    page,
    pictures.map(({ path }) => path),
  );
  await arrangeSong(page);

  const editor = page.getByRole('dialog', { name: 'First Light' });
  // Recording starts before Play is pressed, and the span to judge is picked out of it afterwards.
  const recording = await recordRoom(desktop);
  await editor.getByRole('button', { name: 'Play', exact: true }).click();
  // Waits until the song is under way, so that the 1500 ms measured next hold neither silence nor
  // the start.
  await editor.getByText('0:02', { exact: true }).waitFor();
  const fromMs = Date.now();
  await pause(1500);
  const { sound } = await recording.stop();
  // Exactly the raised vocals and piano: an unshifted tone or one more instrument would fail here.
  expect(tonesHeard(sound, [fromMs, fromMs + 1500], TONES)).toEqual(ARRANGED);

  await editor.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('dialog', { name: 'Save arrangement' }).getByRole('button', { name: 'Save' }).click();
  // The playlist's own save button is used only once the editor has gone.
  await editor.waitFor({ state: 'hidden' });
  await button('Save to cloud').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }).click();
  // Sunday downloads what is stored now, so the test may not end before the service has it.
  await page.getByText('Saved to cloud').waitFor();
});

test.skipIf(!mayOpenDesktop)('on Sunday, another computer runs it, and the operator steers', async () => {
  await signInAnew();
  await button('Account menu').click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await button('Audio Setup').click();
  // Puts the room on the left channel and the band on the right, which is why the sound is judged
  // channel by channel at the end.
  await page.getByText('One cable, split in two').click();
  await page.getByText('1 bar', { exact: true }).click();
  await button('Playlists').click();
  await page.getByTitle('Download from cloud').click();
  await page.getByRole('list', { name: 'Cloud playlists' }).getByTitle('Download').first().click();
  // Playing starts only when the media are on this computer.
  await page.getByText('All files downloaded successfully').waitFor();

  const recording = await recordRoom(desktop);
  const moments: { readonly what: string; readonly span: Span }[] = [];
  // Stays on what is showing for a while, then keeps the name and the span of clock time. Nothing
  // is checked here; the recording is cut by these spans after it has stopped. A call that starts
  // at 5000 with the default length notes [5000, 6000].
  const note = async (what: string, forMs = 1000) => {
    const fromMs = Date.now();
    await pause(forMs);
    moments.push({ what, span: [fromMs, fromMs + forMs] });
  };
  // Asks the player every 50 ms for up to 30 seconds. Only the facts given are compared, so the
  // rest of the state may be anything.
  const onAir = (facts: object) =>
    vi.waitFor(async () => expect(await page.evaluate(() => window.playbackApi.getState())).toMatchObject(facts), {
      timeout: 30_000,
      interval: 50,
    });
  const crossfade = page.getByTitle(/^Quick crossfade/);

  await button('Play').click();
  await onAir({ currentIndex: 0, isPlaying: true });
  // The pauses before a note keep the change from one item to the next out of the span that is
  // judged.
  await pause(3000);
  await note('music');
  await page.keyboard.press('ArrowRight');
  await onAir({ currentIndex: 1 });
  await pause(1200);
  await note('countdown');
  // No key is pressed here: the countdown runs out and the next item follows by itself.
  await onAir({ currentIndex: 2 });
  await pause(700);
  // Longer than the others, because both pictures have to appear within the one span.
  await note('own pictures', 2400);

  const strip = page.getByRole('group', { name: 'Song sections' });
  // Looked up afresh at each use, so it follows the section that is sounding.
  const sounding = strip.locator('[aria-current]');
  await onAir({ currentIndex: 4 });
  await vi.waitFor(async () => expect(await sounding.getAttribute('aria-label')).toBe('Chorus'), 30_000);
  await note('song');
  // Pressed while a chorus sounds, this makes the song repeat, so that it can't run out before the
  // crossfade.
  await strip.getByRole('button', { name: 'Chorus' }).first().click();
  await page.getByText('REPEAT', { exact: true }).waitFor();

  await crossfade.click();
  await onAir({ currentIndex: 5 });
  await pause(1000);
  await note('prayer');
  // The operator's own picture of it doesn't pass for the room's.
  const tile = await page.locator('.qx-stage .audio-slide-artwork').last().boundingBox();
  // A picture that isn't visible has no box, and the undefined width fails here as well.
  expect(tile?.width).toBeLessThanOrEqual(200);
  await crossfade.click();
  await onAir({ currentIndex: 6 });
  await crossfade.click();
  await onAir({ currentIndex: 7 });
  // Takes effect at the end of the item now playing; the wait for waiting_advance further down
  // relies on it.
  await button('Pause at end').click();

  await button('Collapse to mini player').click();
  // Changes an item that is still to come while another plays. The moment noted next must look as
  // before, and the new colour must show when the words come on.
  await page.locator('[data-slide-id]', { hasText: 'Go in peace' }).click({ position: { x: 300, y: 20 } });
  await button('Sage').first().click();
  await button(/^Apply/).click();
  await page.getByText('Applied 1 change.').waitFor();
  await note('next song');
  await onAir({ currentIndex: 7, transitionState: 'waiting_advance' });
  await pause(500);
  await note('pause');
  await page.getByTitle('Return to full view').click();
  // The service stands still after the pause at the end, so it takes a key to go on.
  await page.keyboard.press('ArrowRight');
  await onAir({ currentIndex: 8 });
  await pause(700);
  await note('words');
  await page.getByTitle(/^Fade to pause/).click();
  await onAir({ transitionState: 'waiting_advance' });
  await note('black');
  await button('Exit playback').click();
  await button('End playlist').click();
  await button('Save to cloud').waitFor();

  const { film, sound } = await recording.stop();
  // Turns each moment into its name, the colours seen and the tones heard on the left channel, in
  // the shape of the table below.
  const perceived = moments.map(({ what, span }) => [
    what,
    [...coloursSeen(film, span, COLOURS)],
    tonesHeard({ ...sound, samples: sound.left }, span, TONES),
  ]);
  // Compared as a whole, so order counts too. The raised tones under song show that Thursday's
  // arrangement came through the cloud to this computer.
  expect(perceived).toEqual([
    ['music', [BLACK], [SOUNDS.music]],
    ['countdown', [SHOWN.countdown], [SOUNDS.countdown]],
    ['own pictures', [BLUE, YELLOW], []],
    ['song', [SHOWN.morning], ARRANGED],
    ['prayer', [BLACK], [SOUNDS.padA]],
    ['next song', [SHOWN.morning], [SOUNDS.otherSong]],
    ['pause', [BLACK], []],
    ['words', [SAGE], []],
    ['black', [BLACK], []],
  ]);
  // The band hears its click, and the room doesn't.
  const band = { ...sound, samples: sound.right };
  const clicking = moments.filter(({ span }) => peakHeard(band, span) > 0.3);
  // Both songs must have a click. Other moments may be in the list as well, apart from the
  // countdown, which is ruled out next.
  expect(clicking.map(({ what }) => what)).toEqual(expect.arrayContaining(['song', 'next song']));
  expect(clicking.map(({ what }) => what)).not.toContain('countdown');
});

test.skipIf(!mayOpenDesktop)(
  'on Monday, the service knows what was played, and nothing of the account stays',
  async () => {
    // Reports may arrive some time after the playing, so the page is asked again for up to 10
    // seconds. "0 reports" doesn't match, because the number may not begin with a zero; "12
    // reports" does.
    await vi.waitFor(
      async () => expect(/(?!0)\d+ reports/.test(await (await fetch(service.origin)).text())).toBe(true),
      10_000,
    );
    await button('Account menu').click();
    await page.getByRole('menuitem', { name: 'Sign out' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
    // Signs in to the same running application, where anything left from the first account would
    // show.
    await application.signIn('jonas');
    await button('Playlists').click();
    await button(/^Welcome/).waitFor();
    // The one playlist is Welcome, awaited just above; the downloaded one would make it two.
    expect(await page.getByRole('group', { name: 'Playlists' }).getByRole('button').count()).toBe(1);
    await page.getByRole('navigation').getByRole('button', { name: 'Downloads' }).click();
    await page.getByText('No files downloaded').waitFor();
    await button(/^My Media\s*2 items/).waitFor();
  },
);
