import type { UserMediaRemoveReport } from '../../../../shared/ipc/user-media';
import { type RepositoryDeps, type RepositoryPorts, resolveDeps } from '../../repository-ports';
import { type FileRow, files } from '../../schema';
import { insertInto, rowColumns } from '../../table';
import { isArrangementBackground, slideFileReferences } from '../file-references';
import { createVariantLinks } from '../variant-links';
import { createKeptCopies, type KeptCopies } from './kept-copies';
import { LIVE_USER_MEDIA_SQL } from './live-user-media';

export type NewUserMedia = Partial<
  Pick<FileRow, 'filename' | 'extension' | 'mediaType' | 'fileSize' | 'localPath' | 'originalPath' | 'contentHash'>
>;

/** My Media: the operator's own files, as rows of `files` in a shape of their own. */
export interface UserMediaRepository extends KeptCopies {
  /** Answers the file as it is stored. */
  add(media: NewUserMedia): FileRow;
  /** The last one added comes first. */
  getAll(): FileRow[];
  /** Null for a file that isn't the operator's own, or was removed. */
  getItem(fileId: string): FileRow | null;
  /** A title that a pull has brought may be replaced by the next one. Answers whether there is such a file. */
  setTitle(fileId: string, title: string | null, who: 'customer' | 'pull'): boolean;
  /** The row stays, without its file, while anything names it. */
  remove(fileId: string): UserMediaRemoveReport;
  /** The playlists that name the file count as changed by the operator. */
  touchPlaylistsUsing(fileId: string): void;
  /** Slides that bear the file's own name as theirs are called after the file again, whatever its name will be. */
  takeNameOffSlides(fileId: string): void;
  /** Finds a file by where it plays from or where its original is; the last one added wins, as in the next read. */
  findByLocalPath(path: string): FileRow | null;
  findByContentHash(hash: string): FileRow | null;
  /** The account holds these contents no longer. */
  forgetInAccount(contentHashes: readonly string[]): void;
  /** What was fetched for a playlist belongs to the one that takes its place. */
  handOver(playlistId: string, successorId: string): void;
  /** The addresses of cached pictures that a downloaded file has as its preview. */
  getActivePosterUrls(): string[];
  clearPreviewPaths(fileId: string): number;
  clearPreviewImageByPath(path: string): number;
}

const USER_MEDIA_PRODUCT_ID = 'user_media';

export function createUserMediaRepository(deps: RepositoryDeps): UserMediaRepository {
  const ports = resolveDeps(deps);
  const { db, clock } = ports;
  const select = (condition: string) =>
    `SELECT ${rowColumns(files)} FROM files WHERE ${LIVE_USER_MEDIA_SQL} ${condition} ORDER BY created_at DESC, rowid DESC`;

  return {
    ...createKeptCopies(ports),
    add: createMediaAdd(ports),
    remove: createMediaRemoval(ports),
    getAll: () => db.statement<[], FileRow>(select('')).all(),
    getItem: (fileId) => db.statement<[string], FileRow>(select('AND file_id = ?')).get(fileId),
    setTitle: (fileId, title, who) =>
      db
        .statement<[string | null, number, number, string]>(
          `UPDATE files SET custom_title = ?, custom_title_set_here = ?, updated_at = ?
            WHERE file_id = ? AND ${LIVE_USER_MEDIA_SQL}`,
        )
        .run(title, who === 'customer' ? 1 : 0, clock(), fileId) > 0,
    touchPlaylistsUsing(fileId) {
      const playlistIds = slideFileReferences(db, fileId).map(({ playlistId }) => playlistId);
      db.statement<[number, string]>(
        'UPDATE playlists SET updated_at = ? WHERE id IN (SELECT value FROM json_each(?))',
      ).run(clock(), JSON.stringify(playlistIds));
    },
    takeNameOffSlides: (fileId) =>
      void db
        .statement<[{ fileId: string }]>(
          `UPDATE playlist_slides SET custom_title = NULL
            WHERE primary_file_id = @fileId AND custom_title = (SELECT filename FROM files WHERE file_id = @fileId)`,
        )
        .run({ fileId }),
    findByLocalPath: (path) =>
      db.statement<[string], FileRow>(select('AND ? IN (local_path, original_path)')).get(path),
    findByContentHash: (hash) => db.statement<[string], FileRow>(select('AND content_hash = ?')).get(hash),
    forgetInAccount: (contentHashes) =>
      void db
        .statement<[string]>(
          `UPDATE files SET r2_key = NULL
            WHERE access_type = 'user_media' AND content_hash IN (SELECT value FROM json_each(?))`,
        )
        .run(JSON.stringify(contentHashes)),
    handOver: (playlistId, successorId) =>
      void db
        .statement<[string, string]>('UPDATE files SET source_playlist_id = ? WHERE source_playlist_id = ?')
        .run(successorId, playlistId),
    getActivePosterUrls: () =>
      db
        .statement<[], { url: string }>(
          `SELECT remote_url AS url FROM image_cache
            WHERE local_path IN (SELECT preview_image_path FROM files WHERE status = 'completed')`,
        )
        .all()
        .map(({ url }) => url),
    clearPreviewPaths: (fileId) =>
      db
        .statement<[number, string]>(
          'UPDATE files SET preview_local_path = NULL, preview_image_path = NULL, updated_at = ? WHERE file_id = ?',
        )
        .run(clock(), fileId),
    clearPreviewImageByPath: (path) =>
      db
        .statement<[number, string]>(
          'UPDATE files SET preview_image_path = NULL, updated_at = ? WHERE preview_image_path = ?',
        )
        .run(clock(), path),
  };
}

function createMediaAdd({ db, clock, ids }: RepositoryPorts): UserMediaRepository['add'] {
  const { linkVariant } = createVariantLinks(db);
  return (media) => {
    const fileId = `user_${ids.generateLocalId()}`;
    const now = clock();
    const row = {
      ...media,
      fileId,
      productId: USER_MEDIA_PRODUCT_ID,
      variantId: '',
      status: 'completed',
      accessType: 'user_media',
      createdAt: now,
      completedAt: now,
      updatedAt: now,
    } as const;
    return db.transaction(() => {
      const stored = db
        .statement<[object], FileRow>(`${insertInto(files, row)} RETURNING ${rowColumns(files)}`)
        .get(row);
      if (!stored) throw new Error(`addUserMedia: ${fileId} was not written`);
      linkVariant(USER_MEDIA_PRODUCT_ID, null, fileId);
      return stored;
    });
  };
}

function createMediaRemoval({ db, clock }: RepositoryPorts): UserMediaRepository['remove'] {
  const own = "file_id = ? AND access_type = 'user_media'";
  const softDelete = (fileId: string) =>
    db
      .statement<[number, string]>(
        `UPDATE files SET local_path = NULL, original_path = NULL, preview_image_path = NULL, preview_local_path = NULL,
            status = 'removed', updated_at = ?
          WHERE ${own}`,
      )
      .run(clock(), fileId);

  return (fileId) => {
    const references = slideFileReferences(db, fileId);
    db.transaction(() => {
      if (references.length === 0 && !isArrangementBackground(db, fileId)) {
        db.statement<[string]>(`DELETE FROM files WHERE ${own}`).run(fileId);
      } else if (softDelete(fileId) > 0) {
        db.statement<[string]>(
          "UPDATE playlist_slides SET availability_status = 'missing_local' WHERE primary_file_id = ?",
        ).run(fileId);
      }
    });
    return {
      deleted: true,
      slidesAffected: new Set(references.map(({ slideId }) => slideId)).size,
      affectedPlaylistIds: [...new Set(references.map(({ playlistId }) => playlistId))],
    };
  };
}
