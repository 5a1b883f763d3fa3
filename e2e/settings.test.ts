/*
 * Drives the controller window through two settings journeys, against a service and a sound server
 * started just for these tests. Both servers must be up before the application, since their
 * addresses go into its environment. The first test splits the cable and records the sound device
 * while a test tone plays. The second sends diagnostics and counts what the service then lists.
 * Both share one signed-in window, so the second starts from whatever the first left open.
 */
import { execFile } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../service/start-service';
import { type SoundServer, startSoundServer } from '../src/engine/testing/sound-server';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { signInAs } from './support/application/sign-in';

let folder: string;
let service: Service;
let sound: SoundServer;
let application: LaunchedApplication;
let controller: Page;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
  [service, sound] = await Promise.all([startService(), startSoundServer()]);
  await sound.plugIn();
  const environment = {
    CORVANE_API_BASE: service.origin,
    CORVANE_OPEN_EXTERNAL_LOG: join(folder, 'opened'),
    PULSE_SERVER: sound.env.PULSE_SERVER ?? '',
  };
  application = await launchApplication({ environment });
  controller = await application.page('index.html');
  await signInAs('maren', application, environment, () => button('Sign in').click());
});

afterAll(async () => {
  // Each of these is still undefined if beforeAll failed before reaching it.
  await application?.stop();
  await sound?.close();
  await service?.close();
  rmSync(folder, { recursive: true });
});

/**
 * The exact match matters: without it, 'Send' would also match 'Send Diagnostics'.
 */
const button = (name: string) => controller.getByRole('button', { name, exact: true });

test('a volunteer splits the cable in two, hears which end is the band’s, and finds it so the next time', async () => {
  await openAudioSetup();
  await controller.getByText('One cable, split in two').click();
  await controller.getByText('Output 2 (right)').waitFor();
  // record() is called first, so ffmpeg is already starting when the click goes out. Recording
  // after the click had finished could miss the tone.
  const [recording] = await Promise.all([record(), button('Play a test tone on output 2').click()]);
  expect(recording.left).toBe(0);
  expect(recording.right).toBeGreaterThan(0.1);

  // The reload drops what the page holds in memory, so the split must have been kept elsewhere to
  // show up again.
  await controller.reload();
  await openAudioSetup();
  await controller.getByText('The click plays on the right channel, for the band only.').waitFor();
});

test('what went wrong reaches support with the logs, and support can ask for them by itself', async () => {
  await openSettings();
  await button('Help & Support').click();
  await button('Send Diagnostics').click();
  await controller.getByRole('textbox', { name: /^What happened/ }).fill('The projector went black.');
  await button('Send').click();
  await controller.getByText('Diagnostics sent. Thanks!').waitFor();
  await button('Done').click();
  // match gives null when there is no bundle, so the count is then undefined and not 0.
  const bundles = async () => (await (await fetch(service.origin)).text()).match(/bundle_/g)?.length;
  expect(await bundles()).toBe(1);

  // It stands beside any answer about an item, until the logs are there.
  service.accidents.arrange({ what: 'diagnostics-wanted', at: '', request: 'r1', note: 'No sound' });
  // The answer itself is ignored; the call is made so that the service has a reply to put its
  // request beside.
  await controller.evaluate(() => window.corvaneAPI.catalogue.getItemAccess('prod_first_light'));
  await vi.waitFor(() => expect(service.accidents.arranged('diagnostics-wanted')).toEqual([]), 10_000);
  expect(await bundles()).toBe(2);
});

async function openAudioSetup(): Promise<void> {
  await openSettings();
  await button('Audio Setup').click();
}

async function openSettings(): Promise<void> {
  await button('Account menu').click();
  await controller.getByRole('menuitem', { name: 'Settings' }).click();
}

/** The loudest moment of each channel of the device within two seconds. */
async function record(): Promise<{ readonly left: number; readonly right: number }> {
  // The output is raw 32-bit floats with left and right interleaved. The buffer encoding keeps
  // those bytes from being decoded as text.
  const { stdout: bytes } = await promisify(execFile)(
    'ffmpeg',
    '-loglevel error -f pulse -i null.monitor -t 2 -f f32le -ac 2 -'.split(' '),
    { env: sound.env, encoding: 'buffer', maxBuffer: 2 ** 24 },
  );
  const peak = { left: 0, right: 0 };
  // A frame is 8 bytes, left at 0 and right at 4. An incomplete frame at the end is ignored: 20
  // bytes give two frames, and the last 4 bytes are not read.
  for (let at = 0; at + 8 <= bytes.length; at += 8) {
    peak.left = Math.max(peak.left, Math.abs(bytes.readFloatLE(at)));
    peak.right = Math.max(peak.right, Math.abs(bytes.readFloatLE(at + 4)));
  }
  return peak;
}
