import { resolveFileBanner } from '../../../../../shared/files/file-notices';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { isInFlight } from '../../../../../shared/files/file-status';
import { toFileUrl } from '../../../../../shared/files/file-url';
import { isSongPackage } from '../../../../../shared/files/media-kinds';
import { SONG_STEMS_MEDIA_TYPE } from '../../../../../shared/files/song-packs';
import type { AllDownloadedFiles, FileDecoration } from '../../../../../shared/ipc/downloads';
import type { AccessType } from '../../../../../shared/playback/prepared-slide';

/** What the operator knows as one thing: a version of a product with all its files, or the media that came with a playlist. */
export interface HeldItem {
  readonly key: string;
  readonly origin: ItemOrigin;
  readonly productId: string | null;
  /** Of a stock item, its category. */
  readonly variantId: string | null;
  readonly title: string;
  readonly productTitle: string;
  readonly variantTitle: string | null;
  readonly storeTitle: string | null;
  /** The address that its picture is drawn from. */
  readonly picture: string | null;
  /** The same as the service knows it. */
  readonly thumbnailUrl: string | null;
  readonly musicKey: string | null;
  /** On this computer, also while they are fetched again. */
  readonly files: readonly DownloadedFile[];
  /** On their way for the first time, or failed to come. */
  readonly coming: readonly DownloadedFile[];
}

export type ItemOrigin = AccessType | 'cloud_playlist';
export type Decorations = ReadonlyMap<string, FileDecoration>;

/** What plays from this computer now. The old copy of a file that is fetched again stays until the new one has landed. */
export const heldFiles = ({ completed, ...others }: AllDownloadedFiles): readonly DownloadedFile[] => [
  ...completed,
  ...inFlight(others).filter(keepsCopy),
];

/** The items by their keys, the one that landed last first. An item of which nothing has landed isn't among them. */
export function heldItems(all: AllDownloadedFiles, decorations: Decorations): ReadonlyMap<string, HeldItem> {
  const held = heldFiles(all);
  const asVideo = new Set(held.filter(holdsSongAsVideo).map((file) => file.product_id));
  // While a song's video plays, the package that is to take its place stays out of sight.
  const isListed = (file: DownloadedFile) => !(isSongPack(file) && asVideo.has(file.product_id));
  const coming = groupFiles([...inFlight(all).filter((file) => !keepsCopy(file)), ...all.failed].filter(isListed));
  return new Map(
    [...groupFiles(held.filter(isListed))].map(([key, files]) => [
      key,
      { key, ...describe(files, decorations), files, coming: coming.get(key) ?? [] },
    ]),
  );
}

const inFlight = ({ pending, downloading, paused }: Omit<AllDownloadedFiles, 'completed'>) => [
  ...pending,
  ...downloading,
  ...paused,
];

const keepsCopy = ({ held_copy, needs_refresh }: DownloadedFile): boolean => held_copy === true || needs_refresh === 1;

const holdsSongAsVideo = (file: DownloadedFile): boolean =>
  file.status === 'completed' &&
  file.media_type === 'video' &&
  file.superseded_at === null &&
  Boolean(file.variant_id) &&
  originOf(file) === 'store';

/** A song's package, or the stems of its Full mix. */
export const isSongPack = ({ media_type }: DownloadedFile): boolean =>
  isSongPackage({ mediaType: media_type }) || media_type === SONG_STEMS_MEDIA_TYPE;

const originOf = ({ access_type, source_playlist_id }: DownloadedFile): ItemOrigin =>
  access_type === 'user_media' && source_playlist_id ? 'cloud_playlist' : (access_type ?? 'store');

function keyOf(file: DownloadedFile): string {
  if (originOf(file) === 'cloud_playlist') return `playlist:${file.source_playlist_id}`;
  return file.variant_id ? `${file.product_id}:${file.variant_id}` : file.product_id;
}

function groupFiles(files: readonly DownloadedFile[]): ReadonlyMap<string, readonly DownloadedFile[]> {
  const groups = new Map<string, DownloadedFile[]>();
  for (const file of files) {
    const key = keyOf(file);
    const group = groups.get(key);
    if (group) group.push(file);
    else groups.set(key, [file]);
  }
  return groups;
}

type Description = Omit<HeldItem, 'key' | 'files' | 'coming'>;

function describe(files: readonly DownloadedFile[], decorations: Decorations): Description {
  const [first] = files;
  if (!first) throw new Error('An item has at least one file');
  const told = files.flatMap(({ file_id }) => decorations.get(file_id) ?? []);
  const anyTold = (fact: 'playlistTitle' | 'thumbnailUrl' | 'thumbnailLocal' | 'musicKey') =>
    told.map((decoration) => decoration[fact]).find(Boolean) ?? null;
  const origin = originOf(first);
  const poster = origin === 'stock' ? files.find(({ preview_image_path }) => preview_image_path) : null;
  const thumbnailUrl = anyTold('thumbnailUrl');
  const common = {
    origin,
    productId: first.product_id || null,
    picture: toFileUrl(poster?.preview_image_path || anyTold('thumbnailLocal')) || thumbnailUrl,
    thumbnailUrl,
    musicKey: anyTold('musicKey'),
  };
  if (origin === 'cloud_playlist') {
    const playlist = anyTold('playlistTitle');
    const title = playlist ? `User media for ${playlist}` : 'User media';
    const productTitle = playlist ?? title;
    return { ...common, title, productTitle, variantId: null, variantTitle: null, storeTitle: null };
  }
  const productTitle = first.product_title || 'Unknown Product';
  const variantTitle = first.variant_title || null;
  return {
    ...common,
    title: variantTitle ? `${productTitle} - ${variantTitle}` : productTitle,
    productTitle,
    variantTitle,
    variantId: first.variant_id || null,
    storeTitle: first.store_title || null,
  };
}

/** In an order that a file keeps when it lands. */
export const allFilesOf = ({ files, coming }: HeldItem): readonly DownloadedFile[] =>
  [...files, ...coming].sort(
    (a, b) =>
      (a.created_at ?? 0) - (b.created_at ?? 0) || (a.filename ?? a.file_id).localeCompare(b.filename ?? b.file_id),
  );

/** By which the service knows the item; only a store's is known there. */
export const serviceIdOf = ({ origin, variantId, productId }: HeldItem): string | null =>
  origin === 'store' ? (variantId ?? productId) : null;

export const isArriving = (item: HeldItem): boolean => allFilesOf(item).some(({ status }) => isInFlight(status));

/** The seller has put something in the place of a file that is here. */
export const hasReplacement = ({ files }: HeldItem): boolean => files.some(isReplaced);

export const isReplaced = ({ status, needs_refresh, content_removed_at }: DownloadedFile): boolean =>
  resolveFileBanner({
    isDownloaded: status === 'completed',
    needsRefresh: needs_refresh === 1,
    contentRemoved: content_removed_at !== null,
  }) === 'seller';

/** Unix seconds; 0 when nobody knows. */
export const landedAt = ({ files }: HeldItem): number =>
  Math.max(0, ...files.map(({ completed_at, created_at }) => completed_at ?? created_at ?? 0));

/** Unix seconds; null when it was never used. */
export const lastUsedAt = ({ files }: HeldItem): number | null =>
  Math.max(0, ...files.map(({ last_used_at }) => last_used_at ?? 0)) || null;

export const bytesOf = (files: readonly DownloadedFile[]): number =>
  files.reduce((total, { file_size }) => total + (file_size ?? 0), 0);

/** The package of a multitrack song; null for any other item. */
export const songPackageOf = ({ files }: HeldItem): DownloadedFile | null =>
  files.find(({ media_type }) => isSongPackage({ mediaType: media_type })) ?? null;
