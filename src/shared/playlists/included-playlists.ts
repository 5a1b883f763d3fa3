import { isObject, type JsonRecord, ownMember } from '../values/json';
import type { Platform } from '../version/feature-versions';
import { isValid, lt } from '../version/semver';

/** Why this version doesn't install a playlist that the brand includes. */
export type VersionRefusal = 'invalid-min-version' | 'app-too-old' | 'invalid-max-version' | 'app-too-new';

/** Null for a playlist that this version installs. Both bounds are inclusive, and one that is no version refuses. */
export function versionRefusal(entry: JsonRecord, platform: Platform, appVersion: string): VersionRefusal | null {
  const minimum = platformBound(entry.min_app_version, platform);
  if (minimum !== null) {
    if (!isValid(minimum)) return 'invalid-min-version';
    if (lt(appVersion, minimum)) return 'app-too-old';
  }
  const maximum = platformBound(entry.max_app_version, platform);
  if (maximum !== null) {
    if (!isValid(maximum)) return 'invalid-max-version';
    if (lt(maximum, appVersion)) return 'app-too-new';
  }
  return null;
}

/** What a bound says for a platform, null where it says nothing; whether that is a version is not judged. */
function platformBound(bound: unknown, platform: Platform): unknown {
  const own = isObject(bound) ? ownMember(bound, platform) : bound;
  return own === '' ? null : (own ?? null);
}
