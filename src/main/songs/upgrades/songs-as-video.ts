import { grouped } from '../../../shared/values/lists/grouped';
import type { FileRow } from '../../db/schema';
import { isHeldVideo, isHereOrComing, isOfStore, isSongPackage, landedPackage } from '../library/song-files';
import type { UpgradePorts } from './ports';

/** A song that is here as its video, in one look or several. */
export interface SongAsVideo {
  readonly productId: string;
  readonly title: string;
  /** By their ids. */
  readonly looks: readonly HeldLook[];
}

/** A version of a song: it moves, or it stands on a plain colour. */
export interface HeldLook {
  readonly variantId: string;
  readonly videoFileIds: readonly string[];
}

/** Whether a song's package is here. One that is fetched, has failed or was cancelled is neither here nor gone. */
export type PackagePlace =
  { readonly kind: 'landed'; readonly fileId: string } | { readonly kind: 'coming' | 'stuck' | 'gone' };

export interface SongsAsVideo {
  /** Null for a song that isn't here as its video. */
  songOf(productId: string): SongAsVideo | null;
  all(): readonly SongAsVideo[];
  /** Every look lists the same package, under whichever it was downloaded. */
  packageOf(productId: string): PackagePlace;
}

export function createSongsAsVideo({ getByProduct, getCompleted }: UpgradePorts['files']): SongsAsVideo {
  return {
    songOf: (productId) => songsIn(getByProduct(productId))[0] ?? null,
    all: () => songsIn(getCompleted()),
    packageOf(productId) {
      const packages = getByProduct(productId).filter(isSongPackage);
      const landed = landedPackage(packages);
      if (landed) return { kind: 'landed', fileId: landed.fileId };
      if (packages.some(isHereOrComing)) return { kind: 'coming' };
      return { kind: packages.every(({ status }) => status === 'removed') ? 'gone' : 'stuck' };
    },
  };
}

function songsIn(rows: readonly FileRow[]): SongAsVideo[] {
  const byProduct = grouped(rows.filter(isOfStore).filter(isHeldVideo), ({ productId }) => productId);
  return [...byProduct].map(([productId, videos]) => ({
    productId,
    title: videos[0]?.productTitle ?? '',
    looks: [...grouped(videos, ({ variantId }) => variantId ?? '')]
      .map(([variantId, ofLook]) => ({ variantId, videoFileIds: ofLook.map(({ fileId }) => fileId).sort() }))
      .sort(byVariant),
  }));
}

/** By code units, so that every computer names the same look first. */
export function byVariant(a: { readonly variantId: string }, b: { readonly variantId: string }): number {
  if (a.variantId === b.variantId) return 0;
  return a.variantId < b.variantId ? -1 : 1;
}
