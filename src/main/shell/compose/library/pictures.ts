/*
 * Wires the picture cache to this computer: rows from the repositories, the download function of
 * the online part, a disk port widened by `readHead`, and a folder below the user data. The
 * folder's path is fixed once, when `composePictures` runs.
 */
import { join } from 'node:path';
import type { Db } from '../../../db/db';
import { createNodeFsPort } from '../../../host/disk/node-ports';
import { readHead } from '../../../host/disk/one-file/file-bytes';
import { createPictureCache, type PictureCache } from '../../../pictures/picture-cache';
import type { Launch } from '../application/launch';
import type { Online } from '../application/online';
import type { Repositories } from '../application/repositories';

/**
 * Only joins the path and creates nothing: `/home/a/app` gives `/home/a/app/image-cache`.
 */
export const picturesFolder = (userData: string): string => join(userData, 'image-cache');

/** The pictures of the web that are shown without a network. */
export const composePictures = (
  { shell, log }: Launch,
  { downloads }: Online,
  { imageCache }: Repositories,
  { transaction }: Db,
): PictureCache =>
  createPictureCache({
    images: imageCache,
    transact: transaction,
    downloadFile: downloads.downloadFile,
    disk: { ...createNodeFsPort(), readHead },
    folder: picturesFolder(shell.app.getPath('userData')),
    log,
  });
