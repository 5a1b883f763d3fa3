/*
 * Gathers the folders, database files, picture cache and downloads whose storage the settings
 * channels deal with, and registers those channels. Nothing is returned; the registration is the
 * whole effect.
 */
import { join } from 'node:path';
import { LEGACY_DB_FILENAME, NEW_DB_FILENAME } from '../../../../shared/profile-names';
import type { DownloadManager } from '../../../downloads/manager';
import { previewsFolderIn } from '../../../downloads/policy/disk-names';
import { createGatheringDisk } from '../../../host/disk/forgiving-ports';
import type { PictureCache } from '../../../pictures/picture-cache';
import { registerSettingsNamespaces } from '../../../settings/storage/register-settings';
import type { Launch } from './launch';
import type { Repositories } from './repositories';

/** What the Settings screen asks of this computer's storage. */
export function composeSettings(
  { shell, channels, appVersion, log }: Launch,
  { files, imageCache }: Repositories,
  pictures: PictureCache,
  downloads: DownloadManager,
  isServiceActive: () => boolean,
): void {
  // Both the previews folder and the database paths below hang on this folder, so they follow
  // wherever the profile was placed.
  const userData = shell.app.getPath('userData');
  registerSettingsNamespaces({
    ipc: channels.ipc,
    files,
    // Asked for at each call, since the cache grows and shrinks while the application runs.
    pictureBytes: () => imageCache.getStats().totalSize,
    previewsFolder: previewsFolderIn(join(userData, 'downloads')),
    databaseFiles: [NEW_DB_FILENAME, LEGACY_DB_FILENAME].map((name) => join(userData, name)),
    disk: createGatheringDisk(),
    downloads,
    prunePictures: pictures.prune,
    nowMs: Date.now,
    isServiceActive,
    appVersion,
    log,
  });
}
