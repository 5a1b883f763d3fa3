import type { Log } from '../../../shared/log';
import { nonEmptyString } from '../../../shared/values/json';
import { isVersionSupported as isAtLeast, platformRequirement } from '../../../shared/version/feature-versions';
import { isValid } from '../../../shared/version/semver';

/** Whether this version meets what a playlist asks for. What can't be read asks for nothing: it must lock nobody out. */
export function isVersionSupported(requirement: unknown, appVersion: string, log: Log): boolean {
  if (!nonEmptyString(requirement) || isValid(requirement)) return isAtLeast(requirement, appVersion);
  log.warn('cloud.gate.version-malformed', { minAppVersion: requirement });
  return true;
}

export interface PayloadGate {
  readonly supported: boolean;
  /** The version that the playlist asks of this application; null when it asks for none. */
  readonly requirement: string | null;
}

/** Judges the `min_app_version` of a playlist's data. */
export function gatePayload(stamp: unknown, appVersion: string, log: Log): PayloadGate {
  const requirement = platformRequirement(stamp);
  return { supported: isVersionSupported(requirement, appVersion, log), requirement };
}
