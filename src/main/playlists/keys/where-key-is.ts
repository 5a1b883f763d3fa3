import { isCatalogueSong } from '../../../shared/files/access-type';
import { nonEmptyString } from '../../../shared/values/json';
import type { FileRow } from '../../db/schema';

/** A slide's main file, as far as it tells where the slide's musical key is known; null stands for a slide without one. */
export type KeyedFile = {
  readonly [Name in 'mediaType' | 'accessType' | 'productId' | 'variantId' | 'stockKey']: FileRow[Name] | null;
};

export type KeyPlace =
  | { readonly kind: 'file'; readonly key: string }
  /** With the store's document of the item. */
  | { readonly kind: 'item'; readonly itemId: string };

/** Null for a file that has no key: only what sounds has one, and the service knows that of its own songs alone. */
export function whereKeyIs({ mediaType, accessType, productId, variantId, stockKey }: KeyedFile): KeyPlace | null {
  if (mediaType !== 'audio' && mediaType !== 'video') return null;
  if (nonEmptyString(stockKey)) return { kind: 'file', key: stockKey };
  if (!isCatalogueSong(accessType) || !nonEmptyString(productId)) return null;
  return { kind: 'item', itemId: variantId || productId };
}
