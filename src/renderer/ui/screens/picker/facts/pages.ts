import type { HeldProduct } from './held-products';
import type { StockFolder, StockItem } from './stock/stock-folders';

/** What the picker shows. Its first page, where one chooses from what there is to choose from, is none of these. */
export type Page =
  | { readonly kind: 'downloads' | 'stock' | 'myMedia' | 'music' | 'slideshow' }
  | { readonly kind: 'colour'; readonly withText: boolean }
  | { readonly kind: 'product'; readonly product: HeldProduct }
  | { readonly kind: 'stockFolder'; readonly folder: StockFolder; readonly parent: StockFolder | null }
  | { readonly kind: 'stockItem'; readonly item: StockItem; readonly folder: StockFolder | null };
