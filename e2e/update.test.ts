/*
 * Packs two releases, unpacks the older one as the installed program and lets it meet the newer
 * one through a local service. At first the service offers a release signed with a different key,
 * which must be refused; then the second test publishes the one that was packed with the same key,
 * and installs it. The tests share folder, service and profile and must run in this order, as the
 * second signs nobody in and builds on what the first has left.
 */
import { execFile } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../service/start-service';
import { launchApplication } from './support/application/launch-application';
import { commandLinesWith } from './support/application/processes';
import { signInAs } from './support/application/sign-in';

/**
 * Has to be higher than the 3.0.0 that is installed, or there would be no update to offer.
 */
const NEWER = '90.1.0';
const run = promisify(execFile);

let folder: string;
let service: Service;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'update-'));
  const key = join(folder, 'key.pem');
  // A new key for each run; both releases are packed with it, so the installed one can accept the
  // other as its publisher's.
  writeFileSync(key, generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }));
  const pack = (version: string) =>
    run(process.execPath, ['scripts/package.mjs', '--version', version, '--to', join(folder, version), '--key', key]);
  await Promise.all([pack('3.0.0'), pack(NEWER)]);
  // Unpacked straight into the shared folder, where `launch` finds the program; the newer release
  // stays packed until it is published.
  const archive = join(folder, `3.0.0/lumaret-player-3.0.0-linux-${process.arch}.tar.gz`);
  await run('tar', ['-xf', archive], { cwd: folder });
  // Its own release is signed with a key of its own.
  service = await startService({ version: NEWER });
});

afterAll(async () => {
  // Undefined if packing has failed before the service was started.
  await service?.close();
  rmSync(folder, { recursive: true });
});

/**
 * The profile is the same at each call, so a second launch finds the customer of the first.
 */
async function launch() {
  const environment = { CORVANE_API_BASE: service.origin, CORVANE_OPEN_EXTERNAL_LOG: join(folder, 'opened') };
  const program = join(folder, 'lumaret-player/lumaret-player');
  const application = await launchApplication({ program, profile: join(folder, 'profile'), environment });
  return { application, environment, controller: await application.page('index.html') };
}

test('a release that somebody else has signed is refused', async () => {
  const { application, environment, controller } = await launch();
  const signIn = controller.getByRole('button', { name: 'Sign in', exact: true });
  await signInAs('maren', application, environment, () => signIn.click());
  await controller.getByText("The release isn't signed by the publisher").waitFor();
  await application.stop();
});

test('an update is found, installed at a press, and tells what is new once it has started', async () => {
  // Replaces the offer of the first test, and must come before the launch, so that the application
  // finds this release when it looks.
  service.publish({ version: NEWER, folder: join(folder, NEWER) });
  const { application, controller } = await launch();
  await controller.getByText(`Update ${NEWER} ready.`).waitFor();
  await controller.getByRole('button', { name: 'Restart & Update' }).click();
  // The old process ends properly before the new one is looked for; the page below belongs to the
  // program that the update has started.
  expect(await application.ended()).toBe(0);

  const updated = await application.page('index.html');
  await updated.getByText(`Updated to v${NEWER}`).waitFor();
  await updated.getByText('Songs start sooner.').waitFor();

  // Nobody but its window can end it: it isn't the process that was started here.
  updated.evaluate(() => window.corvaneAPI.window.close()).catch(() => undefined);
  // Program and profile both lie in `folder`, so its path finds the processes of the updated
  // application. They must be gone before `afterAll` deletes it.
  await vi.waitFor(() => expect(commandLinesWith(folder)).toEqual([]), 10_000);
});
