/*
 * Starts the application against a service and signs a customer in, so that a test begins with a
 * controller window ready for use. The sign-in presses the real button, and signInAs answers the
 * address that the application writes to a file. The result is the launched application with a
 * stop that also clears up the service and the folder made here.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { type Service, startService } from '../../../service/start-service';
import { type LaunchedApplication, type LaunchOptions, launchApplication } from './launch-application';
import { signInAs } from './sign-in';

export interface SignedInApplication extends LaunchedApplication {
  readonly controller: Page;
  /** Once nobody is signed in. */
  signIn(account: string): Promise<void>;
}

/** The application, with a customer signed in at a service of its own, or at one that others use too. */
export async function launchSignedIn(
  options: Pick<LaunchOptions, 'entry' | 'environment' | 'headless'> = {},
  shared?: Service,
): Promise<SignedInApplication> {
  const folder = mkdtempSync(join(tmpdir(), 'signed-in-'));
  const service = shared ?? (await startService());
  // The caller's variables come first, so they can't displace the two that tie the application to
  // this service and this file.
  const environment = {
    ...options.environment,
    CORVANE_API_BASE: service.origin,
    CORVANE_OPEN_EXTERNAL_LOG: join(folder, 'opened'),
  };
  const application = await launchApplication({ ...options, environment });
  const controller = await application.page('index.html');
  async function signIn(account: string): Promise<void> {
    const button = controller.getByRole('button', { name: 'Sign in', exact: true });
    await signInAs(account, application, environment, () => button.click());
    await controller.getByRole('button', { name: 'Account menu' }).waitFor();
  }
  await signIn('maren');
  return {
    ...application,
    controller,
    signIn,
    // The application ends before the service it talks to. A shared service stays open for its
    // other users.
    async stop() {
      await application.stop();
      if (!shared) await service.close();
      rmSync(folder, { recursive: true });
    },
  };
}
