/*
 * Takes accounts through sign-in, a switch, sign-out, an expired session and a desktop without a
 * working browser. The first test uses the application from beforeAll and mostly calls
 * window.corvaneAPI inside its page. The other two launch applications of their own, one against a
 * service whose clock can be moved, the other on a real desktop with the shared service. What
 * those tests start is handed to onTestFinished, so it is also stopped when an expectation fails.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { type Service, startService } from '../service/start-service';
import { PROFILE_SETTINGS_FILENAME } from '../src/shared/profile-names';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { signInAs } from './support/application/sign-in';
import { openRealDesktop } from './support/room/real-desktop';

let folder: string;
let service: Service;
let application: LaunchedApplication;
let controller: Page;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'sign-in-'));
  service = await startService();
  application = await launchApplication({ environment: environment() });
  controller = await application.page('index.html');
});

afterAll(async () => {
  await application?.stop();
  await service?.close();
  rmSync(folder, { recursive: true });
});

/**
 * A function, because folder and service have no value until beforeAll has run.
 */
const environment = () => ({
  CORVANE_API_BASE: service.origin,
  CORVANE_OPEN_EXTERNAL_LOG: join(folder, 'opened'),
});

/**
 * Starts the flow through the page's API, where the later tests click the button.
 */
const signIn = (account: string) =>
  signInAs(account, application, environment(), () =>
    controller.evaluate(() => window.corvaneAPI.auth.startFlow({ intent: 'login' })),
  );

const titles = () =>
  controller.evaluate(async () => (await window.corvaneAPI.playlists.getAll()).map(({ title }) => title));
const credentials = () => controller.evaluate(() => window.corvaneAPI.auth.getCredentials());

test('one customer signs in, another takes over, and each finds only what is theirs', async () => {
  expect(await signIn('maren')).toMatchObject({ success: true, profile: { id: 'maren' } });
  expect(await controller.evaluate(() => window.corvaneAPI.auth.keepSignIn())).toEqual({ success: true });
  expect(await credentials()).toMatchObject({ success: true, apiBaseUrl: service.origin });
  expect(await controller.evaluate(() => window.corvaneAPI.defaults.install())).toEqual({
    success: true,
    installed: 1,
  });
  await controller.evaluate(() => window.corvaneAPI.playlists.create({ title: 'Sunday' }));
  // Sorted, so that the check doesn't depend on the order in which playlists are listed.
  expect((await titles()).sort()).toEqual(['Sunday', 'Welcome']);

  expect(await signIn('jonas')).toMatchObject({ success: true, profile: { id: 'jonas' } });
  const switched = await controller.evaluate(() => window.corvaneAPI.auth.completeAccountSwitch());
  expect(switched).toEqual({ success: true, failed: [] });
  // Neither 'Sunday' nor the 'Welcome' installed for maren may show up for jonas.
  expect(await titles()).toEqual([]);
  // Shows that requests also go out as the new account, and not just that the local lists have
  // changed.
  const profile = await controller.evaluate(() => window.corvaneAPI.api.request({ url: '/v2/me/profile' }));
  expect(profile).toMatchObject({ success: true, data: { profile: { user: { username: 'jonas' } } } });

  await controller.evaluate(() => window.corvaneAPI.defaults.install());
  expect(await titles()).toEqual(['Welcome']);
  expect(await controller.evaluate(() => window.corvaneAPI.auth.signOut())).toEqual({ success: true, failed: [] });
  expect(await titles()).toEqual([]);
  expect(await credentials()).toMatchObject({ success: false, code: 'no-tokens', hasTokens: false });
});

test('a customer whose sign-in the service takes no more is asked to sign in again, at each launch', async () => {
  let laterMs = 0;
  // The service reads laterMs at each call of nowMs, so raising it further down moves the clock of
  // a service that is already running.
  const strict = await startService({ nowMs: () => Date.now() + laterMs });
  onTestFinished(strict.close);
  // A fixed profile folder lets each launch find what the last one stored. The later
  // CORVANE_API_BASE replaces the shared service's origin from environment().
  const options = { profile: join(folder, 'left'), environment: { ...environment(), CORVANE_API_BASE: strict.origin } };
  const launch = async () => {
    const application = await launchApplication(options);
    onTestFinished(application.stop);
    return { application, page: await application.page('index.html') };
  };

  const first = await launch();
  const button = first.page.getByRole('button', { name: 'Sign in', exact: true });
  await signInAs('maren', first.application, options.environment, () => button.click());
  await first.page.getByRole('button', { name: 'Account menu' }).waitFor();
  // The application has to be down before its settings file is edited, or it could write its own
  // state over the change.
  await first.application.stop();

  const file = join(options.profile, 'Lumaret Player Dev', PROFILE_SETTINGS_FILENAME);
  const stored = JSON.parse(readFileSync(file, 'utf8'));
  // Only expiresAt changes. The nested spreads keep the rest of the stored sign-in, so the next
  // launch still has one to present.
  writeFileSync(file, JSON.stringify({ ...stored, auth: { ...stored.auth, expiresAt: 1 } }));
  // This puts the service's clock more than 31 years ahead.
  laterMs = 1e12;
  // The second of these launches remembers the refusal, and doesn't present the sign-in again.
  for (const _ of ['refused', 'remembered']) {
    const { application, page } = await launch();
    await page.getByRole('dialog', { name: 'Session Expired' }).waitFor();
    // Stopped within the loop, since the next round launches on the same profile. onTestFinished
    // calls stop again later, so stop has to bear a second call.
    await application.stop();
  }
});

// Only root may start an X server with outputs of its own.
test.skipIf(process.getuid?.() !== 0)('signs in on a desktop that has no browser which opens', async () => {
  const desktop = await openRealDesktop();
  onTestFinished(desktop.close);
  // The folder comes first in PATH below, so this script is found before the system's xdg-open,
  // and it fails whatever it is asked to open.
  writeFileSync(join(folder, 'xdg-open'), '#!/bin/sh\nexit 3\n', { mode: 0o755 });
  const application = await launchApplication({
    headless: false,
    environment: { ...desktop.environment, CORVANE_API_BASE: service.origin, PATH: `${folder}:${process.env.PATH}` },
  });
  onTestFinished(application.stop);
  const page = await application.page('index.html');
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();

  const portFile = join(application.profile, 'Lumaret Player Dev/link-browser/DevToolsActivePort');
  // Chromium writes its debugging port on the first line of this file. Until the file exists
  // readFileSync throws, and waitFor tries again for up to 10 seconds.
  const port = await vi.waitFor(() => readFileSync(portFile, 'utf8').split('\n')[0], 10_000);
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  onTestFinished(async () => {
    const session = await browser.newBrowserCDPSession();
    // Closing a browser that was connected to over CDP merely disconnects from it; this command
    // ends the browser itself.
    await session.send('Browser.close');
  });
  const website = await vi.waitFor(() => {
    const [open] = browser.contexts().flatMap((context) => context.pages());
    // Throwing makes waitFor look again. With no page yet, open is undefined, the optional chain
    // gives undefined, and the negation throws as well.
    if (!open?.url().startsWith(service.origin)) throw new Error('The sign-in page is not there');
    return open;
  }, 10_000);
  await website.getByRole('button', { name: 'Maren' }).click();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
});
