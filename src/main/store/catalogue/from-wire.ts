/*
 * Turns the store's JSON into the shapes that the windows use. The exported readers take a body of
 * unknown shape, find the record or list that it should carry, and throw where it isn't there.
 * Below that level they are lenient: a missing title becomes null, a missing id an empty text, a
 * missing list an empty one. A product and its variants go through the same `partOf`, so a field
 * added there shows up in both.
 */
import type {
  StoreDetail,
  StoreProduct,
  StoreProductDetail,
  StoreProductPage,
  StoreVariant,
} from '../../../shared/ipc/catalogue';
import { itemFilesFromWire } from '../../../shared/store/item-file';
import { previewVideosFromWire } from '../../../shared/store/preview-videos';
import { resourceOf, secondsOrNull } from '../../../shared/store/resource';
import { cell, type JsonRecord, recordOf, textOrNull } from '../../../shared/values/json';

// The store's answers as the windows read them. Each reading fails for an answer that speaks of something else.

export function storeFromWire(body: unknown, storeId: string): StoreDetail {
  // The id that was asked for stands in below where the store leaves its own out.
  const store = resourceOf(body, 'store');
  return {
    id: textOrNull(store.id) ?? storeId,
    title: textOrNull(store.title),
    description: textOrNull(store.description),
    thumbnail: textOrNull(store.thumbnail),
    categories: recordsIn(store.categories).map(({ id, title, values }) => ({
      ...named(id, title),
      values: recordsIn(values).map((value) => named(value.id, value.title)),
    })),
    sortOptions: listOf(store.sort_options).map(sortOptionOf),
    defaultSort: textOrNull(store.default_sort),
  };
}

export function productPageFromWire(body: unknown): StoreProductPage {
  const { products, pagination } = recordOf(body);
  // Taken for an empty page, such an answer would end a walk through the pages early, with
  // products missing and no error.
  if (!Array.isArray(products)) throw new Error('The answer carried no products');
  // Only a literal `true` counts as more; anything else ends the list.
  const { has_more, cursors } = recordOf(pagination);
  return {
    products: products.map(recordOf).map(productOf),
    hasMore: has_more === true,
    cursor: textOrNull(recordOf(cursors).starting_after),
  };
}

export function productFromWire(body: unknown, productId: string): StoreProductDetail {
  const product = resourceOf(body, 'product');
  // The id is filled in before `partOf` reads the record, which would otherwise make a missing one
  // empty. Variants get no such help, as the request names only the product.
  return {
    ...partOf({ ...product, id: textOrNull(product.id) ?? productId }),
    thumbnail: textOrNull(product.thumbnail),
    variants: recordsIn(product.variants).map(partOf),
  };
}

const productOf = ({ id, title, thumbnail, published_at }: JsonRecord): StoreProduct => ({
  ...named(id, title),
  thumbnail: textOrNull(thumbnail),
  datePublished: secondsOrNull(published_at),
});

/** What a product and each of its variants say of themselves. */
const partOf = ({ id, title, description, files, media, specifications }: JsonRecord): StoreVariant => ({
  ...named(id, title),
  description: textOrNull(description),
  files: itemFilesFromWire(files),
  previewVideos: previewVideosFromWire(media),
  specifications: cell(specifications),
});

/**
 * The store may give an option as plain text or as a record. `az` becomes value and label both; `{
 * value: 'new' }` keeps a null label.
 */
function sortOptionOf(option: unknown): StoreDetail['sortOptions'][number] {
  if (typeof option === 'string') return { value: option, label: option };
  const { value, label } = recordOf(option);
  return { value: textOrNull(value) ?? '', label: textOrNull(label) };
}

/**
 * `buildSongListRows` counts on a missing id being the empty text: it drops that key.
 */
const named = (id: unknown, title: unknown) => ({ id: textOrNull(id) ?? '', title: textOrNull(title) });
const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
/**
 * Entries are converted and none is filtered out, so the list keeps its length and order.
 */
const recordsIn = (value: unknown): readonly JsonRecord[] => listOf(value).map(recordOf);
