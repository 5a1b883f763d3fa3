/*
 * Keeps store items in `items_cache`, one row for each product and variant, and reads them back
 * with their details parsed. Writes take two paths: an upsert that merges what it is given into
 * the row, and an update of the details alone, which does nothing where no row matches. The
 * product itself, without a variant, may be stored under NULL or under ''. New rows get '', while
 * lookups by variant go through `ITEM_MATCH` and `itemKey`, which find both.
 */
import { ITEM_MATCH, type ItemKey, itemKey } from '../item-match';
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { type ItemCacheRow, itemsCache } from '../schema';
import { rowColumns } from '../table';

export type CatalogueItem = ItemCacheRow & {
  /** The store's whole answer about the item; null until it was read. */
  readonly detail: unknown;
};

/** What is null or left out stays as it was. */
export interface NewCatalogueItem extends Partial<Pick<ItemCacheRow, 'variantId' | 'description' | 'thumbnailUrl'>> {
  readonly productId: string;
  /**
   * Zero counts as told and replaces the stored number.
   */
  readonly fileCount?: number | null;
  readonly detailJson?: string | null;
}

/** The store's items as the Store and Downloads show them without a network. */
export interface CatalogueCacheRepository {
  upsertItem(item: NewCatalogueItem): void;
  /** The same in the words of a download. */
  registerItem(item: Omit<NewCatalogueItem, 'fileCount'> & { readonly totalFiles?: number | null }): void;
  /** Any variant of the product, one with details first. Fails for details that aren't JSON, as does the next read. */
  getItem(productId: string): CatalogueItem | null;
  /** Where the product itself has two rows, one with details too. */
  getItemByVariant(productId: string, variantId: string | null): CatalogueItem | null;
  getAllItemThumbnailUrls(): string[];
  updateItemDetail(productId: string, variantId: string | null, detail: object): void;
  /** Only where the item has no details yet. */
  fillItemDetail(productId: string, variantId: string | null, detail: object): void;
  clearItemDetail(productId: string, variantId: string | null): void;
  deleteItem(productId: string, variantId: string | null): void;
}

/**
 * The update tests the parameters and not `excluded`, whose file count has already become 0 where
 * none was given. With 7 stored, null gives ifnull(null, 7) = 7, and 0 gives 0. `created_at` is
 * left out of the update, so it keeps the time of the first insert.
 */
const UPSERT = `
  INSERT INTO items_cache (product_id, variant_id, description, thumbnail_url, file_count, detail_json, created_at, updated_at)
  VALUES (@productId, @variantId, @description, @thumbnailUrl, ifnull(@fileCount, 0), @detailJson, @now, @now)
  ON CONFLICT (product_id, variant_id) DO UPDATE SET
    description = ifnull(@description, description), thumbnail_url = ifnull(@thumbnailUrl, thumbnail_url),
    file_count = ifnull(@fileCount, file_count), detail_json = ifnull(@detailJson, detail_json), updated_at = @now`;

/**
 * better-sqlite3 refuses to run a statement when a named parameter is missing, so what the caller
 * leaves out is filled with null first.
 */
const NOT_GIVEN = { description: null, thumbnailUrl: null, fileCount: null, detailJson: null };

export function createCatalogueCacheRepository(deps: RepositoryDeps): CatalogueCacheRepository {
  const { db, clock } = resolveDeps(deps);
  const select = `SELECT ${rowColumns(itemsCache)} FROM items_cache`;

  // A NULL variant would conflict with no row, and each call would add another one; '' makes the
  // conflict work.
  const upsertItem = (item: NewCatalogueItem) =>
    void db.statement<[object]>(UPSERT).run({ ...NOT_GIVEN, ...item, variantId: item.variantId ?? '', now: clock() });

  // The key must come last, as its placeholders stand in the WHERE. Null passes through `&&`
  // unchanged and empties the details. Where the product itself has two rows, both are written.
  const writeDetail = (detail: object | null, productId: string, variantId: string | null, condition = '') =>
    void db
      .statement<[string | null, number, ...ItemKey]>(
        `UPDATE items_cache SET detail_json = ?, updated_at = ? WHERE ${ITEM_MATCH} ${condition}`,
      )
      .run(detail && JSON.stringify(detail), clock(), ...itemKey(productId, variantId));

  return {
    upsertItem,
    registerItem: ({ totalFiles = null, ...item }) => upsertItem({ ...item, fileCount: totalFiles }),
    // `detail_json IS NULL` is 0 for a row with details and 1 without, so those with details sort
    // first. Among equals the order is left open.
    getItem: (productId) =>
      withDetail(
        db
          .statement<[string], ItemCacheRow>(`${select} WHERE product_id = ? ORDER BY detail_json IS NULL`)
          .get(productId),
      ),
    // SQLite sorts NULL lowest, so going down, '' comes before NULL when both rows have details or
    // neither has.
    getItemByVariant: (productId, variantId) =>
      withDetail(
        db
          .statement<ItemKey, ItemCacheRow>(
            `${select} WHERE ${ITEM_MATCH} ORDER BY detail_json IS NULL, variant_id DESC`,
          )
          .get(...itemKey(productId, variantId)),
      ),
    // NULL <> '' isn't true, so this drops missing addresses along with empty ones. Variants that
    // share a picture repeat its address.
    getAllItemThumbnailUrls: () =>
      db
        .statement<[], { url: string }>("SELECT thumbnail_url AS url FROM items_cache WHERE thumbnail_url <> ''")
        .all()
        .map(({ url }) => url),
    updateItemDetail: (productId, variantId, detail) => writeDetail(detail, productId, variantId),
    fillItemDetail: (productId, variantId, detail) =>
      writeDetail(detail, productId, variantId, 'AND detail_json IS NULL'),
    clearItemDetail: (productId, variantId) => writeDetail(null, productId, variantId),
    deleteItem: (productId, variantId) =>
      void db.statement<ItemKey>(`DELETE FROM items_cache WHERE ${ITEM_MATCH}`).run(...itemKey(productId, variantId)),
  };
}

/**
 * Only null means no details; an empty text would go to `JSON.parse` and fail.
 */
const withDetail = (row: ItemCacheRow | null): CatalogueItem | null =>
  row && { ...row, detail: row.detailJson === null ? null : JSON.parse(row.detailJson) };
