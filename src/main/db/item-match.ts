/**
 * The rows of one store item, in any table with a product and a variant. Older rows hold null where newer ones hold the
 * empty text; both, and an absent variant, mean the product itself. Bind it with `itemKey`.
 */
export const ITEM_MATCH = "product_id = ? AND ifnull(variant_id, '') = ?";

/** The same for a read of one row: where the product itself has two, the one with the empty text comes first. */
export const ONE_ITEM = `${ITEM_MATCH} ORDER BY variant_id DESC`;

export type ItemKey = readonly [productId: string, variantId: string];

export const itemKey = (productId: string, variantId?: string | null): ItemKey => [productId, variantId ?? ''];

/**
 * For a join: the one row of `table` about the item of another row, so that the join never doubles its rows. Of several
 * it is the one that `ONE_ITEM` reads, among those that meet the condition.
 */
export const itemRowid = (table: string, item: string, condition = 'true'): string =>
  `(SELECT rowid FROM ${table} WHERE product_id = ${item}.product_id
    AND ifnull(variant_id, '') = ifnull(${item}.variant_id, '') AND ${condition} ORDER BY variant_id DESC LIMIT 1)`;
