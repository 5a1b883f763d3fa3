import type { AccessType } from '../playback/prepared-slide';
import { FILE_ID_PREFIX } from './stock-files';

/** Every word for an access that the service grants or that an earlier release stored. */
const KINDS: ReadonlyMap<unknown, AccessType> = new Map([
  ['store', 'store'],
  ['subscription', 'store'],
  ['free', 'store'],
  ['library', 'store'],
  ['stock', 'stock'],
  ['user_media', 'user_media'],
]);

/** Null for a word that grants nothing. */
export const accessTypeOf = (word: unknown): AccessType | null => KINDS.get(word) ?? null;

/** Whether the item goes when the customer's subscription ends. */
export const grantLapses = (word: unknown): boolean => word === 'subscription';

/** How the customer comes to have an item: a store's item goes with a subscription, or stays. */
export type AccessArm = 'subscription' | 'free' | Exclude<AccessType, 'store'>;

/** The word by which a playlist of the account and the field log know the access, and a mark shows it. */
export function wireAccessType(type: AccessType, lapses: boolean): AccessArm {
  if (type !== 'store') return type;
  return lapses ? 'subscription' : 'free';
}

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
