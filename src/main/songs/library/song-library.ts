import { isInFlight } from '../../../shared/files/file-status';
import { toFileUrl } from '../../../shared/files/file-url';
import { selectSongPacks } from '../../../shared/files/song-packs';
import type { LandedSong } from '../../../shared/playback/prepared-slide';
import { isStandardLook } from '../../../shared/songs/look/standard-look';
import { recordOf } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { SongLookups } from '../views/song-view';
import type { SongPackageLookups } from '../views/video-song';
import { isHereOrComing, isPackageComing, isSongPackage } from './song-files';

/** The songs on this computer, by their downloads, and what is known here of those in the store. */
export interface SongLibrary extends SongPackageLookups, Pick<SongLookups, 'keepsakeOf' | 'artworkOf'> {
  /** Null for a download that holds no song to play here; while it is fetched again, it still holds the song. */
  landedSong(fileId: string): LandedSong | null;
  /** Whether the download holds a song that isn't here yet, but will be. */
  isComing(fileId: string): boolean;
  /** Whether the store sells this version of a song on the brand's plain colour. */
  isStandardLook(productId: string, variantId: string): boolean;
}

export interface SongLibraryPorts {
  readonly files: Pick<FileRepository, 'getById' | 'getByVariant' | 'getDecorations'>;
  /** Null for a folder that holds no song that this version can play. */
  readonly readLandedSong: (folder: string) => LandedSong | null;
  /** The store's document of an item, as it is kept here. */
  readonly itemDetail: (productId: string, variantId: string) => unknown;
  readonly fileExists: (path: string) => boolean;
}

export function createSongLibrary({ files, readLandedSong, itemDetail, fileExists }: SongLibraryPorts): SongLibrary {
  const packageOf = (fileId: string) => {
    const row = files.getById(fileId);
    return row && isSongPackage(row) ? row : null;
  };
  const detailOf = (productId: string, variantId: string) => recordOf(itemDetail(productId, variantId));

  return {
    landedSong(fileId) {
      const row = packageOf(fileId);
      return row?.localPath && isHereOrComing(row) ? readLandedSong(row.localPath) : null;
    },
    isComing: (fileId) => isInFlight(packageOf(fileId)?.status),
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
    songPackageComing: (productId, variantId) => isPackageComing(files.getByVariant(productId, variantId)),
    isStandardLook: (productId, variantId) => isStandardLook(detailOf(productId, variantId).specifications),
  };
}
