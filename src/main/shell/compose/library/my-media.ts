/*
 * Puts together the operator's own media: the service, the store of copies, the keep-copy part and
 * their IPC handlers. The service and keep-copy share one ground, so they work on the same copies,
 * sizes and rows. Starting runs a catch-up in the background, and stopping makes keep-copy leave.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { reasonOf } from '../../../../shared/log';
import { projectFileRow } from '../../../db/files/file-wire';
import { freeSpaceBytes } from '../../../host/disk/forgiving-ports';
import { createMyMediaCopyDisk, createUserMediaDisk } from '../../../host/disk/my-media-disks';
import { registerUserMediaNamespace } from '../../../my-media/channels/register-user-media';
import { createMyMediaCopies } from '../../../my-media/copies/my-media-copies';
import { createFileSizes } from '../../../my-media/file-sizes';
import { createKeepCopy } from '../../../my-media/keep-copy/keep-copy';
import { createUserMediaService, type UserMediaService } from '../../../my-media/user-media-service';
import type { OwnMediaFolders } from '../../../utils/own-media';
import type { Launch } from '../application/launch';
import type { Repositories } from '../application/repositories';
import type { ComposedPlayback } from '../playback/playback';

export interface ComposedMyMedia extends Pick<UserMediaService, 'lookAgain'> {
  start(): void;
  /** For a quit. */
  stop(): void;
}

/**
 * The downloads and this area both derive their folders here, so the two agree as long as they
 * pass the same user data path.
 */
export const ownMediaFolders = (userData: string): OwnMediaFolders => ({
  copies: join(userData, 'my-media-copies'),
  pulled: join(userData, 'user-media-downloads'),
});

/** The operator's own media, and the windows' way to it. */
export function composeMyMedia(
  { shell, channels, controller, settings, log }: Launch,
  { userMedia: media, files }: Pick<Repositories, 'userMedia' | 'files'>,
  { isServiceActive, takeChangedFiles }: Pick<ComposedPlayback, 'isServiceActive' | 'takeChangedFiles'>,
): ComposedMyMedia {
  const userData = shell.app.getPath('userData');
  const copyDisk = createMyMediaCopyDisk();
  const copies = createMyMediaCopies({
    media,
    files,
    disk: copyDisk,
    folders: ownMediaFolders(userData),
    newCopyName: randomUUID,
    // Measured at the user data folder, since the copies folder lies beneath it.
    freeSpaceBytes: () => freeSpaceBytes(userData),
    log,
  });
  const ground = {
    media,
    files,
    copies,
    sizeOf: createFileSizes(copyDisk.sizeOf),
    isServiceActive,
    wait: (ms: number) => wait(ms),
    log,
  };
  const keepCopy = createKeepCopy({
    ...ground,
    settings,
    push: (state) => controller.push('user-media:keep-copy-changed', state),
  });
  const service = createUserMediaService({
    ...ground,
    projectRow: projectFileRow,
    disk: createUserMediaDisk(),
    posterCacheDir: () => join(userData, 'user-media-cache'),
    takeChanged: takeChangedFiles,
    // The message has the shape the downloads use, so the one id fills both fields: 'a7' becomes
    // itemId 'a7' and fileIds ['a7'].
    tellChanged: (fileId) =>
      controller.push('download-manager:preview-assets-cached', { itemId: fileId, fileIds: [fileId] }),
    // Read from the settings at each call, so a changed choice counts without a restart.
    keepsCopies: () => settings.get('myMedia.keepCopy'),
    showOpenDialog: shell.dialogs.showOpenDialog,
  });
  registerUserMediaNamespace(channels.ipc, { service, keepCopy });

  /** In this order: what the first step finds again, the second would delete. */
  async function catchUp(): Promise<void> {
    service.restorePosters();
    // Awaited so that the sweep begins only once the missing copies have been dealt with. Without
    // the wait it could run against a half-restored folder.
    await copies.restoreMissingCopies();
    copies.sweepStrayCopies();
    await keepCopy.resume();
  }

  return {
    lookAgain: service.lookAgain,
    // Returns at once. A failure in one step skips those after it, so a failed restore also means
    // no sweep and no resume, and it ends as a warning in the log.
    start: () => void catchUp().catch((failure) => log.warn('user-media.start-failed', { message: reasonOf(failure) })),
    stop: keepCopy.leave,
  };
}
