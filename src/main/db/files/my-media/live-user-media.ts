import type { FileRow } from '../../schema';

/**
 * Holds for every file of the operator's own that they haven't removed, in any statement over `files`. A removed one has
 * a row only for the slides and arrangements that name it.
 */
export const LIVE_USER_MEDIA_SQL =
  "(files.access_type IS 'user_media' AND ifnull(files.status, 'removed') <> 'removed')";

/** The rows that signing out leaves, as conditions by table. */
export const MY_MEDIA_ROWS = {
  files: LIVE_USER_MEDIA_SQL,
  product_variant_files: `product_variant_files.file_id IN (SELECT files.file_id FROM files WHERE ${LIVE_USER_MEDIA_SQL})`,
} as const;

/** Makes what came with the playlists of an account plain media of this computer. */
export const MY_MEDIA_FORGETS_ACCOUNT_SQL = `UPDATE files SET source_playlist_id = NULL, r2_key = NULL WHERE ${LIVE_USER_MEDIA_SQL}`;

/**
 * Holds for the files that a download may fail, queue or withdraw. Before a file is fetched anew, what lies at its path
 * is deleted, and for a file of the operator's own that may be the only copy there is.
 */
export const DOWNLOADABLE_SQL = "files.access_type IS NOT 'user_media'";

export type DownloadedAccess = Exclude<FileRow['accessType'], 'user_media' | null>;
