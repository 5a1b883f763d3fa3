import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { type ImageCacheRow, type ImageCacheStatus, imageCache } from '../schema';
import { insertInto, rowColumns } from '../table';

export interface CachedImage {
  readonly remoteUrl: string;
  readonly status: ImageCacheStatus;
  /** What is null of these stays as it was. */
  readonly localPath: string | null;
  readonly fileSize: number | null;
  readonly lastAccessedAt: number | null;
}

export interface ImageCacheStats {
  readonly total: number;
  readonly cached: number;
  readonly failed: number;
  /** Bytes of those cached. */
  readonly totalSize: number;
}

/** Remote pictures and their files on this computer, and those that couldn't be fetched. */
export interface ImageCacheRepository {
  /** The picture's file; null while it has none. */
  resolve(remoteUrl: string | null): string | null;
  /** By address, in one query; a picture without a file is left out. */
  resolveMany(remoteUrls: readonly string[]): Map<string, string>;
  get(remoteUrl: string): ImageCacheRow | null;
  upsert(image: CachedImage): void;
  setCached(remoteUrl: string, localPath: string, fileSize?: number | null): void;
  setFailed(remoteUrl: string): void;
  /** It was shown now. */
  touch(remoteUrl: string): void;
  /** The last one added comes first. */
  getAll(): ImageCacheRow[];
  /** The cached pictures that nothing here shows any more and that were added before a time. */
  getUnused(beforeSec: number): ImageCacheRow[];
  delete(remoteUrl: string): void;
  clear(): void;
  getStats(): ImageCacheStats;
}

// The plus keeps SQLite from the index of states, by which it would go through every cached picture to find a few.
const RESOLVE = `
  SELECT remote_url AS remoteUrl, local_path AS localPath FROM image_cache
  WHERE remote_url IN (SELECT value FROM json_each(?)) AND +status = 'cached' AND local_path <> ''`;

// The slides come last: their documents are read only for a picture that nothing else shows.
const SHOWN_BY_SLIDE = "json_extract(layers, '$.visual.preview_url')";
const UNUSED = `status = 'cached' AND created_at < ?
  AND remote_url NOT IN (SELECT thumbnail_url FROM access WHERE thumbnail_url IS NOT NULL)
  AND remote_url NOT IN (SELECT thumbnail_url FROM items_cache WHERE thumbnail_url IS NOT NULL)
  AND ifnull(local_path, '') NOT IN (SELECT preview_image_path FROM files WHERE preview_image_path IS NOT NULL)
  AND remote_url NOT IN (SELECT ${SHOWN_BY_SLIDE} FROM playlist_slides WHERE ${SHOWN_BY_SLIDE} IS NOT NULL)`;

const STATS = `
  SELECT count(*) AS total, count(*) FILTER (WHERE status = 'cached') AS cached,
    count(*) FILTER (WHERE status = 'failed') AS failed,
    ifnull(sum(file_size) FILTER (WHERE status = 'cached'), 0) AS totalSize
  FROM image_cache`;

const EMPTY: ImageCacheStats = { total: 0, cached: 0, failed: 0, totalSize: 0 };

export function createImageCacheRepository(deps: RepositoryDeps): ImageCacheRepository {
  const { db, clock } = resolveDeps(deps);
  const select = `SELECT ${rowColumns(imageCache)} FROM image_cache`;

  const resolveMany = (remoteUrls: readonly string[]) =>
    new Map(
      remoteUrls.length === 0
        ? []
        : db
            .statement<[string], { remoteUrl: string; localPath: string }>(RESOLVE)
            .all(JSON.stringify(remoteUrls))
            .map(({ remoteUrl, localPath }) => [remoteUrl, localPath]),
    );

  const upsert = (image: CachedImage) => {
    const now = clock();
    const row: ImageCacheRow = { ...image, createdAt: now, updatedAt: now };
    db.statement<[ImageCacheRow]>(
      `${insertInto(imageCache, row)} ON CONFLICT (remote_url) DO UPDATE SET status = excluded.status,
        local_path = ifnull(excluded.local_path, local_path), file_size = ifnull(excluded.file_size, file_size),
        last_accessed_at = ifnull(excluded.last_accessed_at, last_accessed_at), updated_at = excluded.updated_at`,
    ).run(row);
  };

  return {
    resolve: (remoteUrl) => (remoteUrl && resolveMany([remoteUrl]).get(remoteUrl)) || null,
    resolveMany,
    get: (remoteUrl) => db.statement<[string], ImageCacheRow>(`${select} WHERE remote_url = ?`).get(remoteUrl),
    upsert,
    setCached: (remoteUrl, localPath, fileSize = null) =>
      upsert({ remoteUrl, localPath, fileSize, status: 'cached', lastAccessedAt: clock() }),
    setFailed: (remoteUrl) =>
      upsert({ remoteUrl, localPath: null, fileSize: null, status: 'failed', lastAccessedAt: null }),
    touch(remoteUrl) {
      const now = clock();
      db.statement<[number, number, string]>(
        'UPDATE image_cache SET last_accessed_at = ?, updated_at = ? WHERE remote_url = ?',
      ).run(now, now, remoteUrl);
    },
    getAll: () => db.statement<[], ImageCacheRow>(`${select} ORDER BY created_at DESC`).all(),
    getUnused: (beforeSec) => db.statement<[number], ImageCacheRow>(`${select} WHERE ${UNUSED}`).all(beforeSec),
    delete: (remoteUrl) => void db.statement<[string]>('DELETE FROM image_cache WHERE remote_url = ?').run(remoteUrl),
    clear: () => void db.statement<[]>('DELETE FROM image_cache').run(),
    getStats: () => db.statement<[], ImageCacheStats>(STATS).get() ?? EMPTY,
  };
}
