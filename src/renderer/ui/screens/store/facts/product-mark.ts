import { type AccessArm, accessTypeOf, wireAccessType } from '../../../../../shared/files/access-type';
import type { ProductDownloadStatus } from '../../../../../shared/ipc/downloads';

/** What a row says of the downloads of its product. */
export interface ProductMark {
  readonly arm: AccessArm;
  readonly isPartial: boolean;
}

/** Null for a product of which nothing is on this computer. */
export function productMark({
  hasDownloads,
  isPartial,
  accessType,
  lapses,
}: ProductDownloadStatus): ProductMark | null {
  if (!hasDownloads) return null;
  return { arm: wireAccessType(accessTypeOf(accessType) ?? 'store', lapses === true), isPartial };
}
