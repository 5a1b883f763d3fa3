/**
 * The rows of one store item, in any table with a product and a variant. Older rows hold null where newer ones hold the
 * empty text; both, and an absent variant, mean the product itself. Bind it with `itemKey`.
 */
export const ITEM_MATCH = "product_id = ? AND ifnull(variant_id, '') = ?";

export type ItemKey = readonly [productId: string, variantId: string];

export const itemKey = (productId: string, variantId?: string | null): ItemKey => [productId, variantId ?? ''];
