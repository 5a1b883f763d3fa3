import { isInFlight } from '../../../shared/files/file-status';
import { songPackKindOf } from '../../../shared/files/song-packs';
import { nonEmptyString } from '../../../shared/values/json';
import type { FileRow } from '../../db/schema';

/** What the `files` rows of one song tell: its package, the stems that come apart, and the videos that it used to be. */

/** The song itself; its stems are a file of their own. */
export const isSongPackage = ({ filename }: Pick<FileRow, 'filename'>): boolean =>
  songPackKindOf(filename) === 'standard';

export const isHere = ({ status }: Pick<FileRow, 'status'>): boolean => status === 'completed';
export const isHereOrComing = (row: Pick<FileRow, 'status'>): boolean => isHere(row) || isInFlight(row.status);

export const landedPackage = (rows: readonly FileRow[]): FileRow | null =>
  rows.find((row) => isSongPackage(row) && isHere(row)) ?? null;

export const isPackageComing = (rows: readonly FileRow[]): boolean =>
  rows.some((row) => isSongPackage(row) && isHereOrComing(row));

/** The stems of the Full mix, whatever became of them; null when they were never asked for. */
export const stemsOf = (rows: readonly FileRow[]): FileRow | null =>
  rows.find(({ filename }) => songPackKindOf(filename) === 'full') ?? null;

/** A film that slides play as the song; one that an upgrade has retired isn't. */
export const isHeldVideo = (row: FileRow): boolean =>
  isHere(row) && row.mediaType === 'video' && row.supersededAt === null;

/** Whether the store sells the file as a version of one of its songs or films. */
export const isOfStore = ({ accessType, variantId }: Pick<FileRow, 'accessType' | 'variantId'>): boolean =>
  accessType !== 'stock' && accessType !== 'user_media' && nonEmptyString(variantId);
