import { isInFlight } from '../../../shared/files/file-status';
import { toFileUrl } from '../../../shared/files/file-url';
import { selectSongPacks, songPackKindOf } from '../../../shared/files/song-packs';
import { isStandardLook } from '../../../shared/songs/look/standard-look';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { recordOf } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';
import type { SongLookups } from '../views/song-view';
import type { SongPackageLookups } from '../views/video-song';

/** The songs on this computer, by their downloads, and what is known here of those in the store. */
export interface SongLibrary extends SongPackageLookups, Pick<SongLookups, 'keepsakeOf' | 'artworkOf'> {
  /** Null for a download that holds no song to play here; while it is fetched again, it still holds the song. */
  songOf(fileId: string): SongPackage | null;
  /** Whether the store sells this version of a song on the brand's plain colour. */
  isStandardLook(productId: string, variantId: string): boolean;
}

export interface SongLibraryPorts {
  readonly files: Pick<FileRepository, 'getById' | 'getByVariant' | 'getDecorations'>;
  /** Null for a folder that holds no song that this version can play. */
  readonly readLandedSong: (folder: string) => { readonly song: SongPackage } | null;
  /** The store's document of an item, as it is kept here. */
  readonly itemDetail: (productId: string, variantId: string) => unknown;
  readonly fileExists: (path: string) => boolean;
}

export function createSongLibrary({ files, readLandedSong, itemDetail, fileExists }: SongLibraryPorts): SongLibrary {
  const packageOf = (fileId: string) => {
    const row = files.getById(fileId);
    return row && isPackage(row) ? row : null;
  };
  const detailOf = (productId: string, variantId: string) => recordOf(itemDetail(productId, variantId));

  return {
    songOf(fileId) {
      const row = packageOf(fileId);
      return row?.localPath && isHereOrComing(row) ? (readLandedSong(row.localPath)?.song ?? null) : null;
    },
    keepsakeOf(fileId) {
      const row = packageOf(fileId);
      // A download that was never described is titled by its product's id.
      if (!row?.productTitle || row.productTitle === row.productId) return null;
      const poster = row.previewImagePath;
      return { title: row.productTitle, posterUrl: poster && fileExists(poster) ? toFileUrl(poster) : null };
    },
    artworkOf(fileId) {
      const pictures = files.getDecorations([fileId]);
      const here = pictures.find(({ thumbnailLocal }) => thumbnailLocal && fileExists(thumbnailLocal));
      if (here) return toFileUrl(here.thumbnailLocal);
      return pictures.find(({ thumbnailUrl }) => thumbnailUrl)?.thumbnailUrl ?? null;
    },
    listsSongPackage(productId, variantId) {
      const listed = detailOf(productId, variantId).files;
      return Array.isArray(listed) && selectSongPacks(listed.map(recordOf)).standard !== null;
    },
    songPackageComing: (productId, variantId) =>
      files.getByVariant(productId, variantId).some((row) => isPackage(row) && isHereOrComing(row)),
    isStandardLook: (productId, variantId) => isStandardLook(detailOf(productId, variantId).specifications),
  };
}

const isPackage = ({ filename }: FileRow) => songPackKindOf(filename) === 'standard';
const isHereOrComing = ({ status }: FileRow) => status === 'completed' || isInFlight(status);
