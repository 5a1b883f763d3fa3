/*
 * Goes through the superseded videos whose undo has run out and decides by the state of the song's
 * package: with the package gone the video is the song again, with it landed the video is deleted
 * unless something still refers to it. In other states it waits for a later call.
 */
import { reasonOf } from '../../../shared/log';
import { undoEnds } from '../../../shared/songs/upgrade/undo-window';
import type { FileRow } from '../../db/schema';
import type { UpgradePorts } from './ports';
import type { SongsAsVideo } from './songs-as-video';

/** The videos of songs that were upgraded: deleted once nothing can need them, or the songs again when their packages go. */
export interface RetiredVideos {
  /** `closed` are those whose upgrade has ended just now. Answers whether any is its song again. */
  settle(closed: readonly string[]): boolean;
}

export function createRetiredVideos(
  { files, upgrades, deleteDownload, log }: UpgradePorts,
  held: SongsAsVideo,
  nowSec: () => number,
): RetiredVideos {
  // A failure is logged and goes no further, so one stubborn file doesn't keep the rest from being
  // settled.
  function remove(fileId: string): void {
    try {
      if (deleteDownload(fileId).success) log.event('songs.upgrade.video-removed', { fileId });
      else log.warn('songs.upgrade.video-remove-failed', { fileId, reason: 'not removed' });
    } catch (failure) {
      log.error('songs.upgrade.video-remove-failed', { fileId, reason: reasonOf(failure) });
    }
  }

  return {
    settle(closed) {
      // An upgrade without an end counts as 0 and is never undoable. One that ends at 1000 still
      // is at 999, but not at 1000.
      const undoable = upgrades.all().filter((upgrade) => (undoEnds(upgrade) ?? 0) > nowSec());
      const isUndoable = (row: FileRow) =>
        undoable.some(({ productId, variantId }) => productId === row.productId && variantId === row.variantId);
      const retired = files
        .getCompleted()
        .filter(({ mediaType, supersededAt }) => mediaType === 'video' && supersededAt !== null)
        .filter((row) => !isUndoable(row));

      let areBack = false;
      for (const { fileId, productId } of retired) {
        const { kind } = held.packageOf(productId);
        if (kind === 'gone') {
          files.setSuperseded(fileId, null);
          log.event('songs.upgrade.video-restored', { fileId });
          areBack = true;
        } else if (kind === 'landed') {
          // Only a video whose upgrade has just ended is logged as kept, or each call would log it
          // again.
          if (!files.isReferenced(fileId)) remove(fileId);
          else if (closed.includes(fileId)) log.event('songs.upgrade.video-kept', { fileId });
        }
      }
      return areBack;
    },
  };
}
