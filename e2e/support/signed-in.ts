/*
 * Starts the application against a service of its own and takes it through the sign-in. The
 * address that would go to a browser is written to a file instead; this code reads it, answers it
 * as the customer, and hands the resulting link to a second launch on the same profile. That
 * second process ends, and the first one, now signed in, is what the caller gets.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startService } from '../../service/start-service';
import { answerSignIn } from '../../service/testing/sign-in';
import { type LaunchedApplication, type LaunchOptions, launchApplication } from './launch-application';

export interface SignedInApplication extends LaunchedApplication {
  readonly controller: Page;
}

/** The application, with a customer signed in as a person would: in the browser, whose answer starts it once more. */
export async function launchSignedIn(
  options: Pick<LaunchOptions, 'environment' | 'headless'> = {},
): Promise<SignedInApplication> {
  const folder = mkdtempSync(join(tmpdir(), 'signed-in-'));
  const service = await startService();
  const opened = join(folder, 'opened');
  // The caller's environment comes last, so it can replace these two addresses.
  const signedIn: LaunchOptions = {
    ...options,
    environment: { CORVANE_API_BASE: service.origin, CORVANE_OPEN_EXTERNAL_LOG: opened, ...options.environment },
  };
  const application = await launchApplication(signedIn);
  const controller = await application.page('index.html');
  await controller.getByRole('button', { name: 'Sign in', exact: true }).click();
  // Also ends when the application has exited; reading the file then throws, instead of the test
  // waiting for ever.
  while (!existsSync(opened) && application.process.exitCode === null) await pause(50);
  const link = await answerSignIn(readFileSync(opened, 'utf8').trim(), 'maren');
  const second = await launchApplication({ ...signedIn, profile: application.profile, arguments: [link] });
  await second.ended();
  // The menu shows that the link has reached the first process and the sign-in is complete.
  await controller.getByRole('button', { name: 'Account menu' }).waitFor();
  return {
    ...application,
    controller,
    // Takes the place of the application's own `stop`, which it calls first, so the service is
    // there until the application has ended.
    async stop() {
      await application.stop();
      await service.close();
      rmSync(folder, { recursive: true });
    },
  };
}
