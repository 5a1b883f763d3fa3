/*
 * Builds the guard over graphics acceleration and wraps the database gate so that its outcome
 * reaches the guard.
 */
import { join } from 'node:path';
import type { MigrationOutcome } from '../../../db/import/outcome';
import { createGpuGuard, type GpuGuard } from '../../../diagnostics/system/gpu-guard';
import { createGpuGuardFs } from '../../../host/disk/forgiving-ports';
import { turnsGraphicsOff } from '../../../updates/verdict';
import type { Ground } from './ground';

export function composeGpuGuard({ shell, host, settings, appVersion, log }: Ground): GpuGuard {
  const { platform, env, argv } = host.process;
  const userData = shell.app.getPath('userData');
  return createGpuGuard({
    platform,
    env,
    argv,
    appVersion: appVersion(),
    files: {
      state: join(userData, 'gpu-accel-state.json'),
      sentinel: join(userData, 'gpu-launch-sentinel.json'),
    },
    disk: createGpuGuardFs(),
    // The manifest is read whenever the guard asks, so it sees the one cached at that moment.
    isOffForAll: () => turnsGraphicsOff(settings.get('update.cachedManifest')),
    app: shell.app,
    now: Date.now,
    log,
  });
}

/** Only a launch that passes the database's gate and never shows its window speaks against the graphics. */
export const guardedGate =
  (guard: GpuGuard, runGate: () => Promise<MigrationOutcome>) => async (): Promise<MigrationOutcome> => {
    // The outcome is passed on unchanged. A failed gate tells the guard that no window will come;
    // one that passes after an abort forgives the crash loop; a plain pass tells it nothing. If
    // runGate rejects, the guard hears nothing either.
    const outcome = await runGate();
    if (!outcome.ok) guard.endsWithoutWindow();
    else if (outcome.afterAbort) guard.forgiveCrashLoop();
    return outcome;
  };
