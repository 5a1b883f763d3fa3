import type { FileDecoration } from '../../../../shared/ipc/downloads';
import type { Db } from '../../db';
import { itemRowid } from '../../item-match';

export interface FileDecorations {
  /** For each of the files that has a row: the playlist it came with, and its item's picture. */
  getDecorations(fileIds: readonly string[]): FileDecoration[];
}

const DECORATIONS = `
  SELECT file.file_id AS fileId, playlists.title AS playlistTitle,
    access.thumbnail_url AS thumbnailUrl, thumbnail.local_path AS thumbnailLocal
  FROM files AS file
  LEFT JOIN playlists ON playlists.id = file.source_playlist_id
  LEFT JOIN access ON access.rowid = ${itemRowid('access', 'file')}
  LEFT JOIN image_cache AS thumbnail ON thumbnail.remote_url = access.thumbnail_url
  WHERE file.file_id IN (SELECT value FROM json_each(?))`;

export const createFileDecorations = (db: Db): FileDecorations => ({
  getDecorations: (fileIds) =>
    fileIds.length === 0 ? [] : db.statement<[string], FileDecoration>(DECORATIONS).all(JSON.stringify(fileIds)),
});
