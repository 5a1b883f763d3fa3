import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { createFakeShell } from '../../../../desktop/testing/fake-shell';
import { PROFILE_SETTINGS_FILENAME } from '../../../../shared/profile-names';
import { bundlePaths } from '../../../bundle-paths';
import { PRODUCT } from '../../../product';
import { composeLaunch } from '../launch';
// Loaded with the test's own modules: it takes longer than a test may.
import '../after-ready';

const root = join(import.meta.dirname, '../../../../..');

/** The whole main process over a shell of the test's, in a profile of its own with these settings. */
export async function launchWith(settings: unknown, apiBase = 'http://127.0.0.1:9999') {
  const profile = mkdtempSync(join(tmpdir(), 'launched-'));
  onTestFinished(() => rmSync(profile, { recursive: true }));
  writeFileSync(join(profile, PROFILE_SETTINGS_FILENAME), JSON.stringify(settings));
  const shell = createFakeShell({ isPackaged: false });
  const launched = composeLaunch({
    shell,
    host: {
      process: {
        platform: 'linux',
        argv: ['node', '/app/entry.js'],
        execPath: '/bin/node',
        env: { CORVANE_USER_DATA: profile, CORVANE_API_BASE: apiBase },
        pid: 4,
        on: vi.fn(),
      },
      console: { ...console },
    },
    paths: { ...bundlePaths(join(root, 'dist/main')), pages: join(root, 'src/renderer/ui') },
    product: PRODUCT,
  });
  shell.app.becomeReady();
  await launched;
  return { shell, profile };
}

/** The same with a customer whose session is good for a while. */
export const launchSignedIn = () =>
  launchWith({ auth: { accessToken: 'access', refreshToken: 'refresh', expiresAt: Date.now() + 86_400_000 } });
