import type { UpdateState } from '../../../../shared/ipc/update';
import type { ShellState } from '../../window/state/shell-store';

/** What both the banner and the wall say. */
export const UPDATE_COPY = {
  failed: 'Update failed.',
  downloading: 'Downloading update...',
  restart: 'Restart & Update',
  byHand: 'Download manually',
} as const;

type Update = ShellState['update'];
type OsFloor = NonNullable<UpdateState['osFloor']>;

export type BannerArm = 'error' | 'os-floor' | 'ready' | 'downloading' | 'available';

/** What the banner has to say; a dismissal hides an offer, never a failure. */
export function bannerArmOf(update: Update, isDismissed: boolean): BannerArm | null {
  const { state, lastError, osFloor } = update;
  // The wall speaks instead.
  if (state === 'update-required') return null;
  if (lastError) return 'error';
  if (isDismissed || (state !== 'update-available' && state !== 'downloaded')) return null;
  if (osFloor) return 'os-floor';
  if (state === 'downloaded') return 'ready';
  return percentOf(update) === null ? 'available' : 'downloading';
}

/** What the wall offers: nothing where no newer version would run here. */
export type WallArm = 'os-floor' | 'wrong-folder' | 'error' | 'ready' | 'downloading';

export function wallArmOf({ osFloor, cannotUpdateInPlace, lastError, updateDownloaded }: Update): WallArm {
  if (osFloor) return 'os-floor';
  if (cannotUpdateInPlace) return 'wrong-folder';
  if (lastError) return 'error';
  return updateDownloaded ? 'ready' : 'downloading';
}

/** Where the installer can be fetched by hand: whenever it doesn't come, or hasn't begun to. */
export function manualUrlOf(update: Update): string | null {
  const arm = wallArmOf(update);
  const isStuck = arm === 'wrong-folder' || arm === 'error' || (arm === 'downloading' && percentOf(update) === null);
  return (isStuck && update.downloadUrl) || null;
}

/** Null before the first of it has come. */
export const percentOf = ({ downloadProgress }: Update): number | null => downloadProgress || null;

export const updateAvailableLine = (version: string): string => `Update ${version} available.`;
export const updateReadyLine = (version: string): string => `Update ${version} ready.`;

export function osFloorLine(latestVersion: string, { platform, required, running }: OsFloor): string {
  const machine = platform === 'darwin' ? 'This Mac' : 'This computer';
  return `Version ${latestVersion} needs ${systemName(platform, required)} or later. ${machine} is running ${systemName(platform, running)}, so it cannot run newer versions of the app.`;
}

function systemName(platform: string, version: string): string {
  if (platform === 'darwin') return `macOS ${version.replace(/\.0$/, '')}`;
  if (platform !== 'win32') return version;
  const build = version.split('.')[2];
  return build ? `Windows 10 build ${build}` : `Windows ${version}`;
}
