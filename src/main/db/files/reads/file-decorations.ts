/*
 * Gathers, in one query, what a list of files shows beside the file's own data, then works out the
 * musical key in TypeScript. Rows come from SQLite in the Stored shape, and withKey turns each
 * into the decoration that callers get. An empty list of ids is answered without a query.
 */
import type { FileDecoration } from '../../../../shared/ipc/downloads';
import { extractMusicKey } from '../../../../shared/music/catalogue-key';
import { parseJson } from '../../../../shared/values/json';
import type { Db } from '../../db';
import { itemRowid } from '../../item-match';

export interface FileDecorations {
  /** For each of the files that has a row: the playlist it came with, and its item's picture and key. */
  getDecorations(fileIds: readonly string[]): FileDecoration[];
}

/**
 * The left joins keep a file whose playlist, access or picture is missing, with nulls in those
 * columns. The ->> operator gives the specifications as JSON text, which is why withKey parses
 * them again.
 */
const DECORATIONS = `
  SELECT file.file_id AS fileId, playlists.title AS playlistTitle,
    access.thumbnail_url AS thumbnailUrl, thumbnail.local_path AS thumbnailLocal,
    item.detail_json ->> '$.specifications' AS specifications
  FROM files AS file
  LEFT JOIN playlists ON playlists.id = file.source_playlist_id
  LEFT JOIN access ON access.rowid = ${itemRowid('access', 'file')}
  LEFT JOIN items_cache AS item ON item.rowid = ${itemRowid('items_cache', 'file', 'detail_json IS NOT NULL')}
  LEFT JOIN image_cache AS thumbnail ON thumbnail.remote_url = access.thumbnail_url
  WHERE file.file_id IN (SELECT value FROM json_each(?))`;

export const createFileDecorations = (db: Db): FileDecorations => ({
  getDecorations: (fileIds) =>
    fileIds.length === 0 ? [] : db.statement<[string], Stored>(DECORATIONS).all(JSON.stringify(fileIds)).map(withKey),
});

type Stored = Omit<FileDecoration, 'musicKey'> & { readonly specifications: string | null };

/**
 * The specifications are taken out here so that they don't travel on to callers. They are null
 * when no item with details was found, and then the key is null too.
 */
const withKey = ({ specifications, ...decoration }: Stored): FileDecoration => ({
  ...decoration,
  musicKey: specifications === null ? null : extractMusicKey(parseJson(specifications)),
});
