import { FILE_ID_PREFIX } from './stock-files';

/** The operator's own file. */
export function isUserMedia(accessType: string | null | undefined): boolean {
  return accessType === 'user_media';
}

/** Whether an item came from the stock library; its product tells where no access type came along. */
export function isStock(accessType: string | null, productId: string | null): boolean {
  return accessType === 'stock' || (productId?.startsWith(FILE_ID_PREFIX) ?? false);
}

/** Whether the media has no vocals apart, so that no level of them applies. */
export function isVocalGated(accessType: string | null, productId: string | null): boolean {
  return isUserMedia(accessType) || isStock(accessType, productId);
}

/** Whether an item came from the store's catalogue, which knows its key, its specifications and its arrangement. */
export function isCatalogueSong(accessType: string | null): boolean {
  return accessType === 'store';
}
