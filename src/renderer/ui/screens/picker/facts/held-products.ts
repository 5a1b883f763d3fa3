import { isStock } from '../../../../../shared/files/access-type';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { toFileUrl } from '../../../../../shared/files/file-url';
import { type MediaKind, mediaKindOf } from '../../../../../shared/files/media-kinds';
import { SONG_PACKAGE_MEDIA_TYPE } from '../../../../../shared/files/song-packs';
import type { AllDownloadedFiles, DownloadedMediaItem } from '../../../../../shared/ipc/downloads';
import { choiceOf } from '../../../../../shared/values/choice';

/** Something of the store or the stock library that is on this computer, in one of its versions. */
export interface HeldProduct {
  readonly productId: string;
  readonly variantId: string | null;
  readonly title: string;
  readonly variantTitle: string;
  readonly pictureUrl: string | null;
  /** Unix seconds. */
  readonly updatedAt: number;
  /** It comes from the store, which knows more about it. */
  readonly isOfStore: boolean;
  /** As the store tells it. */
  readonly musicKey: string | null;
  /** The multitrack song that it is. */
  readonly songFileId: string | null;
  /** What a slide can show of it. */
  readonly media: readonly HeldMedia[];
}

export interface HeldMedia {
  readonly file: DownloadedFile;
  readonly kind: MediaKind;
  readonly title: string;
}

export const UNTITLED = 'Untitled';

export function heldProducts(
  items: readonly DownloadedMediaItem[],
  { completed, ...others }: AllDownloadedFiles,
  /** By file, as far as they have been told. */
  musicKeys: ReadonlyMap<string, string | null> = new Map(),
): readonly HeldProduct[] {
  const files = new Map<string, DownloadedFile[]>();
  // The old copy of a file that is fetched again is still here.
  for (const file of [...completed, ...Object.values(others).flat().filter(keepsCopy)]) {
    const key = keyOf(file);
    files.set(key, [...(files.get(key) ?? []), file]);
  }
  return items.map((item) => {
    const held = files.get(keyOf(item)) ?? [];
    const isOfStore = !isStock(null, item.product_id);
    return {
      productId: item.product_id,
      variantId: item.variant_id || null,
      title: item.product_title || UNTITLED,
      variantTitle: item.variant_title ?? '',
      pictureUrl: toFileUrl(item.thumbnail_path) || item.thumbnail_url,
      updatedAt: item.updated_at ?? 0,
      isOfStore,
      musicKey: (isOfStore && held.map(({ file_id }) => musicKeys.get(file_id)).find(Boolean)) || null,
      songFileId: held.find(({ media_type }) => media_type === SONG_PACKAGE_MEDIA_TYPE)?.file_id ?? null,
      media: held.flatMap((file) => mediaOf(file) ?? []),
    };
  });
}

const keepsCopy = ({ held_copy }: DownloadedFile): boolean => held_copy === true;

const keyOf = ({ product_id, variant_id }: { readonly product_id: string; readonly variant_id: string | null }) =>
  `${product_id}:${variant_id ?? ''}`;

const readKind = choiceOf(['video', 'audio', 'image'], null);

/** Null for a chord chart, and whatever else no slide shows. */
function mediaOf(file: DownloadedFile): HeldMedia | null {
  const kind = mediaKindOf(file.extension) ?? readKind(file.media_type);
  return kind && { file, kind, title: file.filename || UNTITLED };
}

export type SortOrder = 'az' | 'latest';

export const readSortOrder = choiceOf(['az', 'latest'], 'latest');

const byTitle = new Intl.Collator(undefined, { sensitivity: 'base' });

export function sortProducts(products: readonly HeldProduct[], order: SortOrder): readonly HeldProduct[] {
  return [...products].sort((a, b) =>
    order === 'latest' ? b.updatedAt - a.updatedAt : byTitle.compare(a.title, b.title),
  );
}

/** By its name, or that of its version. */
export function findProducts(products: readonly HeldProduct[], query: string): readonly HeldProduct[] {
  const wanted = query.toLowerCase();
  return products.filter(({ title, variantTitle }) =>
    [title, variantTitle].some((name) => name.toLowerCase().includes(wanted)),
  );
}
