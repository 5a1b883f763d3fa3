/*
 * Turns the service's loosely typed answer into the one shape that the windows read, and works out
 * which product and variant an answer is kept under. Both functions let the variant decide: where
 * it is an object the item is a variant, otherwise a product. Members are checked or passed on as
 * unknown; nothing is fetched or stored here.
 */
import type { StoreFile } from '../../../shared/ipc/catalogue';
import type { ItemContent } from '../../../shared/store/item-content';
import { cell, isObject, type JsonRecord, recordOf, stringOrNull } from '../../../shared/values/json';
import { hasSpecifications } from './specifications';

/** An item as the windows describe it, with or without a network. What is unknown here is as the service sent it. */
export interface LibraryItemDTO {
  readonly id: unknown;
  readonly type: 'product' | 'variant';
  readonly title: string;
  readonly description: string | null;
  readonly thumbnail: unknown;
  readonly banner: unknown;
  readonly files: readonly StoreFile[];
  readonly product: JsonRecord | null;
  readonly variant: JsonRecord | null;
  readonly store: JsonRecord | null;
  /**
   * The variant's list where it has rows, otherwise the product's: an empty list on the variant
   * gives way to it.
   */
  readonly specifications: unknown;
  readonly access: JsonRecord | null;
  readonly has_access: unknown;
}

export function normaliseContentResponse(content: ItemContent, itemId: string): LibraryItemDTO {
  const product = objectOrNull(content.product);
  const variant = objectOrNull(content.variant);
  const productTitle = stringOrNull(product?.title);
  // An empty variant title is kept, since ?? passes over null and undefined alone; the product's
  // title steps in when the variant has no string for one.
  const title = variant ? (stringOrNull(variant.title) ?? productTitle) : productTitle;
  return {
    id: variant ? variant.id : (product?.id ?? itemId),
    type: variant ? 'variant' : 'product',
    title: title ?? '',
    description: stringOrNull(product?.description),
    thumbnail: cell(content.thumbnail),
    banner: cell(content.banner),
    files: content.files ?? [],
    product: product && {
      id: product.id,
      title: product.title,
      product_code: cell(product.product_code),
      description: cell(product.description),
      specifications: cell(product.specifications),
      categories: cell(product.categories),
    },
    variant: variant && {
      id: variant.id,
      title: variant.title,
      variant_code: cell(variant.variant_code),
      specifications: cell(variant.specifications),
    },
    store: objectOrNull(content.store),
    specifications: cell(
      hasSpecifications(variant?.specifications) ? variant?.specifications : product?.specifications,
    ),
    access: objectOrNull(content.access),
    has_access: content.has_access,
  };
}

const objectOrNull = (value: unknown): JsonRecord | null => (isObject(value) ? value : null);

/** The product and the variant that an answer is kept under. */
export function pairOf(content: ItemContent, itemId: string): { productId: string; variantId: string | null } {
  // Without a variant the requested id is taken for the product's, whatever id the content's
  // product carries.
  if (!isObject(content.variant)) return { productId: itemId, variantId: null };
  return {
    productId: stringOrNull(recordOf(content.product).id) ?? itemId,
    variantId: stringOrNull(content.variant.id),
  };
}
