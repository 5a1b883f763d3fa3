/**
 * The rows of one store item, in any table with a product and a variant. Older rows hold null where newer ones hold the
 * empty text; both, and an absent variant, mean the product itself. Bind it with `itemKey`.
 */
export const ITEM_MATCH = "product_id = ? AND ifnull(variant_id, '') = ?";

export type ItemKey = readonly [productId: string, variantId: string];

export const itemKey = (productId: string, variantId?: string | null): ItemKey => [productId, variantId ?? ''];

/**
 * For a join: the row of `table` about the item of another row. Where the product itself has two rows, the one with the
 * empty text, so that a join never doubles its rows.
 */
export const itemRowid = (table: string, item: string): string =>
  `(SELECT rowid FROM ${table} WHERE product_id = ${item}.product_id
    AND ifnull(variant_id, '') = ifnull(${item}.variant_id, '') ORDER BY variant_id DESC LIMIT 1)`;
