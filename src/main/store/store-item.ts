import { accessTypeOf, grantLapses } from '../../shared/files/access-type';
import type { StoreFile } from '../../shared/ipc/catalogue';
import type { AccessAnswer } from '../../shared/store/item-access';
import type { ItemContent } from '../../shared/store/item-content';
import { recordOf, textOrNull } from '../../shared/values/json';
import type { Result } from '../../shared/values/result';

/** The service's words on an item, asked now. Each rejects when the service can't be asked. */
export interface ItemReads {
  readonly content: { fetchContent(itemId: string): Promise<ItemContent> };
  readonly access: {
    checkAccess(itemId: string, options?: { readonly skipCache?: boolean }): Promise<AccessAnswer>;
  };
}

/** An item as the downloads know it. */
export interface StoreItem {
  readonly productId: string;
  readonly variantId: string | null;
  readonly type: 'product';
  readonly title: string;
  readonly variantTitle: string | null;
  readonly thumbnail: string | null;
  readonly storeId: string | null;
  readonly storeTitle: string | null;
  readonly detail: null;
}

export interface ItemGrant {
  readonly type: 'store' | 'stock';
  /** It goes when the customer's subscription ends. */
  readonly lapses: boolean;
}

export interface QueueDownloads {
  queueDownload(
    item: StoreItem,
    files: readonly StoreFile[],
    priority: number,
    grant: ItemGrant,
  ): Promise<Result & { readonly addedCount?: number; readonly code?: string }>;
}

export function storeItemOf(productId: string, variantId: string | null, content: ItemContent | null): StoreItem {
  const [product, variant, store] = [content?.product, content?.variant, content?.store].map(recordOf);
  return {
    productId,
    variantId,
    type: 'product',
    title: textOrNull(product?.title) ?? productId,
    variantTitle: textOrNull(variant?.title),
    thumbnail: textOrNull(content?.thumbnail),
    storeId: textOrNull(store?.id),
    storeTitle: textOrNull(store?.title),
    detail: null,
  };
}

/** By which right the item is held; where the service names none, by the word that came with it. */
export function grantOf({ accessType, lapses }: AccessAnswer, word: string | null = null): ItemGrant {
  const known = accessType ?? accessTypeOf(word);
  return { type: known === 'stock' ? 'stock' : 'store', lapses: accessType ? lapses : grantLapses(word) };
}
