/*
 * Composes the two ways in which videos of songs become multitrack songs: upgrades of stored
 * files, and videos named by playlists. Both use the same conversion, deletion and change message
 * through `shared`. A completed file is offered first to the song slides, then to the upgrades,
 * then to the videos, and a failure in one does not keep it from the next. Settling goes through
 * the three in the same order.
 */
import { contract } from '../../../../shared/ipc';
import { type Log, reasonOf } from '../../../../shared/log';
import { buildContentRemovedProblem } from '../../../../shared/store/refusals';
import { referencedSlide } from '../../../cloud/link/referenced-slide';
import { type DownloadReference, isMainFile } from '../../../cloud/references/download-reference';
import { projectSlide } from '../../../playlists/rows/slide-row';
import { createSongUpgradeHandlers } from '../../../songs/channels/song-upgrade-handlers';
import { createVideoConversion } from '../../../songs/slides/convert-videos';
import type { SongSlides } from '../../../songs/slides/song-slides';
import { createSongUpgrades } from '../../../songs/upgrades/song-upgrades';
import { createVideoSongs, type VideoSongs } from '../../../songs/videos/video-songs';
import type { SongVariant } from '../../../store/songs/song-packages';
import { register } from '../../../utils/register';
import type { Launch } from '../application/launch';
import type { SongGround, UnderSongs } from './song-ground';

export type ComposedVideoSongs = VideoSongs<SongVariant, DownloadReference>;

export interface SongConversions {
  readonly videos: ComposedVideoSongs;
  onFileComplete(fileId: string): void;
  settle(): void;
}

/** The videos of songs, as they and their slides become multitrack songs. */
export function composeSongConversions(
  { channels, controller }: Launch,
  areas: UnderSongs,
  songGround: SongGround,
  { convertToSong, restoreSlide, takeArrivedSongs }: SongSlides,
): SongConversions {
  const { files, songUpgrades, catalogueCache } = areas.repositories;
  const { manager } = areas.downloads;
  const { songPackages } = areas.store;
  const { playlists, transact, log } = areas.playlistGround;
  // Holds one `convertVideo` for upgrades and videos, so a slide is converted by the same rules on
  // either way.
  const shared = {
    ...songGround,
    files,
    playlists,
    projectSlide,
    convertVideo: createVideoConversion({ convertToSong, log }),
    deleteDownload: manager.deleteDownload,
    // The message carries no data, so windows have to ask for the new state themselves.
    changed: () => controller.push('song-upgrades:changed'),
    log,
  };
  const upgrades = createSongUpgrades({
    ...shared,
    upgrades: songUpgrades,
    restoreSlide,
    listsSongPackage: songGround.library.listsSongPackage,
    detailWrittenAt(productId, variantId) {
      const item = catalogueCache.getItemByVariant(productId, variantId);
      // A cached item without a detail counts as never written, even though its row has a time;
      // null also stands for an item that is not cached.
      return item?.detail ? item.updatedAt : null;
    },
    refreshDetail: songPackages.refreshDetail,
    queuePackage: songPackages.queuePackage,
    transact,
  });
  const videos: ComposedVideoSongs = createVideoSongs({
    ...shared,
    // A reference to anything but a main file has no slide to play, and gives null without a
    // lookup.
    slideToPlay: (playlistId, reference) =>
      isMainFile(reference) ? referencedSlide(playlists, playlistId, reference) : null,
    fetchVariant: songPackages.fetchVariant,
    queueVariantPackage: songPackages.queueVariantPackage,
    requeueFiles: manager.requeueFiles,
    markRemoved(fileId) {
      const row = files.getById(fileId);
      // A file whose row is already gone is passed over, since the failure is reported on the row.
      if (row) manager.reportPermanentFailure(row, buildContentRemovedProblem('file'));
    },
  });
  register(channels.ipc, contract.songUpgrades, createSongUpgradeHandlers(upgrades));

  return {
    videos,
    onFileComplete(fileId) {
      // Each converter runs in its own attempt. If `takeArrivedSongs` throws for a file, the
      // upgrades and the videos still get that file.
      for (const convert of [takeArrivedSongs, upgrades.onFileComplete, videos.onFileComplete]) {
        attemptLogged(convert, fileId, log);
      }
    },
    settle() {
      // Null stands in place of a file id, as settling is not about one file. A failure here is
      // logged, so the upgrades and videos settle all the same.
      attemptLogged(takeArrivedSongs, null, log);
      upgrades.settle();
      void videos.settle();
    },
  };
}

/**
 * The type parameter ties the id to the converter: null is accepted just for one that takes null,
 * as `takeArrivedSongs` does.
 */
function attemptLogged<FileId extends string | null>(
  convert: (fileId: FileId) => void,
  fileId: FileId,
  log: Log,
): void {
  try {
    convert(fileId);
  } catch (failure) {
    // The failure ends here as a warning with the file's id, which is null when it came from
    // settling.
    log.warn('songs.conversion.failed', { fileId, reason: reasonOf(failure) });
  }
}
