import { isSongPackage } from '../../../../../shared/files/media-kinds';
import type { PreviewVideo, StoreProductDetail, StoreVariant } from '../../../../../shared/ipc/catalogue';
import { type Specification, toSpecifications } from '../../../../../shared/store/specifications';
import { type OfferedFile, offeredFiles } from './offered-files';

/** What the item panel is about: a product, and the one of its versions that is chosen. */
export interface Selection {
  readonly product: StoreProductDetail;
  /** What the product is called; empty where the service doesn't say. */
  readonly title: string;
  /** Null for a product without versions. */
  readonly variant: StoreVariant | null;
  /** What the version is called; empty where it has no name. */
  readonly look: string;
  /** By which the service knows what the customer may fetch. */
  readonly itemId: string;
  readonly files: readonly OfferedFile[];
  /** The file that stands for a whole multitrack song; null for any other item. */
  readonly song: OfferedFile | null;
  /** How a song shows itself; the files of any other item do so one by one. */
  readonly clip: PreviewVideo | null;
  readonly specifications: readonly Specification[];
}

export function selectionOf(product: StoreProductDetail, variant: StoreVariant | null): Selection {
  const chosen = variant ?? product;
  const files = offeredFiles(chosen.files);
  const song = files.find(isSongPackage) ?? null;
  const [clip] = song ? chosen.previewVideos : [];
  const ownSpecifications = toSpecifications(chosen.specifications);
  return {
    product,
    title: product.title ?? '',
    variant,
    look: variant?.title?.trim() ?? '',
    itemId: variant?.id || product.id,
    files,
    song,
    // A clip that is still being made has no picture yet.
    clip: clip ? { ...clip, posterUrl: clip.posterUrl ?? product.thumbnail } : null,
    specifications: ownSpecifications.length > 0 ? ownSpecifications : toSpecifications(product.specifications),
  };
}
