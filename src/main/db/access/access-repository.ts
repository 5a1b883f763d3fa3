import { SONG_PACKAGE_MEDIA_TYPE, SONG_STEMS_MEDIA_TYPE } from '../../../shared/files/song-packs';
import { int01 } from '../../../shared/values/json';
import { ITEM_MATCH, type ItemKey, itemKey, itemRowid, ONE_ITEM } from '../item-match';
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { type AccessRow, access } from '../schema';
import { rowColumns } from '../table';

/** An item as the store describes it now; what is null or left out stays as it was. */
export interface AccessItem extends Partial<Pick<AccessRow, ItemField>> {
  readonly productId: string;
  readonly variantId?: string | null;
  /** A subscription holds it. */
  readonly lapses?: boolean;
}

type ItemField = 'storeId' | 'storeTitle' | 'productTitle' | 'variantTitle' | 'thumbnailUrl' | 'totalFiles';

export type AccessWithThumbnail = AccessRow & {
  /** The item's picture on this computer, once it is cached. */
  readonly thumbnailPath: string | null;
};

export interface DownloadStatus {
  readonly downloadedFiles: number;
  readonly hasDownloads: boolean;
  readonly hasDownloadedMedia: boolean;
  readonly downloadComplete: boolean;
}

/** What the operator holds in the store, an item a row, and how much of each is on this computer. */
export interface AccessRepository {
  upsert(item: AccessItem): void;
  /** Any variant of the product. */
  get(productId: string): AccessRow | null;
  getByVariant(productId: string, variantId: string | null): AccessRow | null;
  /** For whoever doesn't know which product the variant is of. */
  getOfVariant(variantId: string): AccessRow | null;
  getByVariantWithThumbnail(productId: string, variantId: string | null): AccessWithThumbnail | null;
  /** By title. */
  getAll(): AccessRow[];
  /** The items that stay the operator's, subscription or not. */
  getKeptItemIds(): string[];
  /** The items that a slide can be made from, by title. */
  getDownloadedWithMedia(): AccessWithThumbnail[];
  updateDownloadStatus(productId: string, variantId: string | null, status: DownloadStatus): void;
  /** Counts the item's files anew. */
  recalculateDownloadStatus(productId: string, variantId: string | null): void;
}

// `excluded` would give the column's default for a count that was left out, and 0 would replace the stored one.
const UPSERT = `
  INSERT INTO access (product_id, variant_id, lapses, store_id, store_title, product_title, variant_title,
    thumbnail_url, total_files, synced_at, created_at, updated_at)
  VALUES (@productId, @variantId, @lapses, @storeId, @storeTitle, @productTitle, @variantTitle,
    @thumbnailUrl, ifnull(@totalFiles, 0), @now, @now, @now)
  ON CONFLICT (product_id, variant_id) DO UPDATE SET lapses = @lapses, synced_at = @now, updated_at = @now,
    store_id = ifnull(@storeId, store_id), store_title = ifnull(@storeTitle, store_title),
    product_title = ifnull(@productTitle, product_title), variant_title = ifnull(@variantTitle, variant_title),
    thumbnail_url = ifnull(@thumbnailUrl, thumbnail_url), total_files = ifnull(@totalFiles, total_files)`;

const NOT_GIVEN: Record<ItemField, null> = {
  storeId: null,
  storeTitle: null,
  productTitle: null,
  variantTitle: null,
  thumbnailUrl: null,
  totalFiles: null,
};

const WITH_THUMBNAIL = `
  SELECT ${rowColumns(access)}, thumbnail.local_path AS thumbnailPath FROM access
  LEFT JOIN image_cache AS thumbnail ON thumbnail.remote_url = thumbnail_url AND thumbnail.status = 'cached'`;

// An older and a newer row may stand for the product itself: the item is listed once.
const DOWNLOADED_WITH_MEDIA = `${WITH_THUMBNAIL}
  WHERE access.rowid = ${itemRowid('access AS same', 'access', 'has_downloaded_media = 1')}
  ORDER BY product_title`;

/** What a slide can be made from. */
const PICKABLE_MEDIA_TYPES = `'video', 'audio', '${SONG_PACKAGE_MEDIA_TYPE}'`;

const COUNTS = `
  SELECT count(*) AS completed, count(*) FILTER (WHERE media_type IN (${PICKABLE_MEDIA_TYPES})) AS mediaCompleted
  FROM files WHERE ${ITEM_MATCH} AND status = 'completed' AND media_type IS NOT '${SONG_STEMS_MEDIA_TYPE}'`;

export function createAccessRepository(deps: RepositoryDeps): AccessRepository {
  const { db, clock } = resolveDeps(deps);
  const select = `SELECT ${rowColumns(access)} FROM access`;

  const getByVariant: AccessRepository['getByVariant'] = (productId, variantId) =>
    db.statement<ItemKey, AccessRow>(`${select} WHERE ${ONE_ITEM}`).get(...itemKey(productId, variantId));

  const updateDownloadStatus: AccessRepository['updateDownloadStatus'] = (productId, variantId, status) =>
    void db
      .statement<[number, 0 | 1, 0 | 1, 0 | 1, number, ...ItemKey]>(
        `UPDATE access SET downloaded_files = ?, has_downloads = ?, has_downloaded_media = ?, download_complete = ?,
            updated_at = ?
          WHERE ${ITEM_MATCH}`,
      )
      .run(
        status.downloadedFiles,
        int01(status.hasDownloads),
        int01(status.hasDownloadedMedia),
        int01(status.downloadComplete),
        clock(),
        ...itemKey(productId, variantId),
      );

  return {
    upsert: ({ variantId, lapses, ...item }) =>
      void db
        .statement<[object]>(UPSERT)
        .run({ ...NOT_GIVEN, ...item, variantId: variantId ?? '', lapses: int01(lapses), now: clock() }),
    get: (productId) => db.statement<[string], AccessRow>(`${select} WHERE product_id = ?`).get(productId),
    getByVariant,
    getOfVariant: (variantId) => db.statement<[string], AccessRow>(`${select} WHERE variant_id = ?`).get(variantId),
    getByVariantWithThumbnail: (productId, variantId) =>
      db
        .statement<ItemKey, AccessWithThumbnail>(`${WITH_THUMBNAIL} WHERE ${ONE_ITEM}`)
        .get(...itemKey(productId, variantId)),
    getAll: () => db.statement<[], AccessRow>(`${select} ORDER BY product_title`).all(),
    getKeptItemIds: () =>
      db
        .statement<[], { itemId: string }>(
          `SELECT DISTINCT ifnull(nullif(variant_id, ''), product_id) AS itemId FROM access WHERE ifnull(lapses, 0) = 0`,
        )
        .all()
        .map(({ itemId }) => itemId),
    getDownloadedWithMedia: () => db.statement<[], AccessWithThumbnail>(DOWNLOADED_WITH_MEDIA).all(),
    updateDownloadStatus,
    recalculateDownloadStatus(productId, variantId) {
      const { completed, mediaCompleted } = db
        .statement<ItemKey, { completed: number; mediaCompleted: number }>(COUNTS)
        .get(...itemKey(productId, variantId)) ?? { completed: 0, mediaCompleted: 0 };
      const totalFiles = getByVariant(productId, variantId)?.totalFiles ?? 0;
      updateDownloadStatus(productId, variantId, {
        downloadedFiles: completed,
        hasDownloads: completed > 0,
        hasDownloadedMedia: mediaCompleted > 0,
        downloadComplete: totalFiles > 0 && completed >= totalFiles,
      });
    },
  };
}
