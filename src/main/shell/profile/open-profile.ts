import { join } from 'node:path';
import {
  LEGACY_DB_FILENAME,
  LEGACY_PROFILE_NAME,
  NEW_DB_FILENAME,
  PROFILE_SETTINGS_FILENAME,
} from '../../../shared/profile-names';
import type { TenantConfig } from '../../../shared/tenant/config';
import { createLegacyInUseProbe, type RunProbe } from './legacy-in-use';
import { type MovingApp, type ProfileFiles, type ProfileMove, relocateLegacyProfile } from './relocate-legacy-profile';

export interface ProfileApp extends MovingApp {
  setName(name: string): void;
}

export interface ProfileIdentityDeps {
  readonly app: ProfileApp;
  readonly env: Readonly<Record<string, string | undefined>>;
  readonly loadTenant: () => TenantConfig;
}

export interface OpenProfileDeps extends ProfileIdentityDeps {
  readonly argv: readonly string[];
  readonly platform: string;
  readonly pid: number;
  readonly appVersion: string;
  readonly now: () => number;
  readonly isAlive: (pid: number) => boolean;
  /** Blocks: the launch may not yield before the profile stands. */
  readonly sleep: (ms: number) => void;
  readonly runProbe: RunProbe;
  readonly randomId: () => string;
  readonly files: ProfileFiles;
}

/**
 * Fixes the profile folder of this launch, and brings the previous release's profile into it once. Nothing may ask for a
 * path or open a file of the profile before this has returned.
 */
export function openProfile(deps: OpenProfileDeps): { tenant: TenantConfig; profileMove: ProfileMove } {
  const tenant = applyProfileIdentity(deps);
  const profileMove = relocateLegacyProfile({
    ...deps,
    legacyName: tenant.app.hasPredecessor ? LEGACY_PROFILE_NAME : null,
    legacyFiles: [LEGACY_DB_FILENAME, PROFILE_SETTINGS_FILENAME],
    freshFiles: [NEW_DB_FILENAME, PROFILE_SETTINGS_FILENAME],
    hasOverride: Boolean(deps.env.CORVANE_USER_DATA),
    isInUse: createLegacyInUseProbe({
      platform: deps.platform,
      heldFile: LEGACY_DB_FILENAME,
      ownPid: deps.pid,
      run: deps.runProbe,
    }),
  });
  return { tenant, profileMove };
}

/** Keeps a run from source files out of the installed release's profile. */
const DEV_PROFILE_SUFFIX = ' Dev';

/** The only place that names the application; the profile folder follows from the name at the first path asked for. */
export function applyProfileIdentity({ app, env, loadTenant }: ProfileIdentityDeps): TenantConfig {
  const override = env.CORVANE_USER_DATA;
  if (override) {
    app.setPath('userData', override);
    app.setPath('logs', join(override, 'logs'));
  }
  const tenant = loadTenant();
  app.setName(tenant.app.appName + (app.isPackaged || override ? '' : DEV_PROFILE_SUFFIX));
  return tenant;
}
