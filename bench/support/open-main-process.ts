import { resolve } from 'node:path';
import { createFakeShell, type FakeShell } from '../../src/desktop/testing/fake-shell';
import { bundlePaths } from '../../src/main/bundle-paths';
import { PRODUCT } from '../../src/main/product';
import { composeLaunch } from '../../src/main/shell/compose/launch';

/** Runs the application's main process in this one, with this profile and without windows. */
export async function openMainProcess(profile: string): Promise<FakeShell> {
  // The service has a name of its own: nothing answers there but what the benchmark says.
  Object.assign(process.env, { CORVANE_USER_DATA: profile, CORVANE_API_BASE: 'https://service.example' });
  const shell = createFakeShell({ isPackaged: false });
  const paths = bundlePaths(resolve('dist/main'));
  const launched = composeLaunch({ shell, host: { process, console }, paths, product: PRODUCT });
  shell.app.becomeReady();
  await launched;
  return shell;
}
