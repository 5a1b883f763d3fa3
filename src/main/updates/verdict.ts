import type { UpdateState } from '../../shared/ipc/update';
import { recordOf, textOrNull } from '../../shared/values/json';
import { compare, compareWithPrerelease, isValid, isValidWithPrerelease } from '../../shared/version/semver';

/** What the brand's list of versions says of the one that runs. */
export interface Verdict extends Pick<UpdateState, (typeof PUBLISHED)[number]> {
  readonly state: 'unknown' | 'up-to-date' | 'update-available' | 'update-required';
  /** Versions that are none: they count as absent. */
  readonly warnings: readonly { readonly field: string; readonly value: string }[];
}

const PUBLISHED = ['latestVersion', 'minimumVersion', 'releaseNotes', 'releaseDate', 'downloadUrl', 'osFloor'] as const;

export interface RunningSystem {
  readonly currentVersion: string;
  /** As the list of versions names it: "darwin", "linux". */
  readonly platform: string;
  readonly osVersion: string;
}

/**
 * Never refuses a list. Without both versions, or with one that is odd, nothing is concluded: a wrong one would lock
 * every customer out.
 */
export function judgeVersion(manifest: unknown, { currentVersion, platform, osVersion }: RunningSystem): Verdict {
  const { latest: newest, minimumVersion: oldest, downloadUrl } = electronPart(manifest);
  const latest = recordOf(newest);
  const warnings: { field: string; value: string }[] = [];

  function readVersion(field: string, value: unknown, isVersion: (value: unknown) => boolean = isValid): string | null {
    const text = textOrNull(value);
    if (text === null || isVersion(text)) return text;
    warnings.push({ field, value: text });
    return null;
  }

  const current = readVersion('currentVersion', currentVersion, isValidWithPrerelease);
  const latestVersion = readVersion('latest.version', latest.version);
  const minimumVersion = readVersion('minimumVersion', oldest);
  const required = readVersion('latest.minimumOs', recordOf(latest.minimumOs)[platform]);
  const running = required === null ? null : readVersion('osVersion', osVersion);
  const isTooOld = required !== null && running !== null && compare(running, required) < 0;

  return {
    state: stateOf(current, latestVersion, minimumVersion),
    latestVersion,
    minimumVersion,
    releaseNotes: textOrNull(latest.releaseNotes),
    releaseDate: textOrNull(latest.releaseDate),
    downloadUrl: textOrNull(downloadUrl),
    osFloor: isTooOld ? { platform, required, running } : null,
    warnings,
  };
}

/** Whether the list turns the graphics card off on Windows, from the next launch on. */
export const turnsGraphicsOff = (manifest: unknown): boolean =>
  recordOf(electronPart(manifest).flags).disableHwAccelWin === true;

const electronPart = (manifest: unknown) => recordOf(recordOf(recordOf(manifest).platforms).electron);

function stateOf(current: string | null, latest: string | null, minimum: string | null): Verdict['state'] {
  if (current === null || latest === null || minimum === null) return 'unknown';
  if (compareWithPrerelease(current, minimum) < 0) return 'update-required';
  return compareWithPrerelease(current, latest) < 0 ? 'update-available' : 'up-to-date';
}
