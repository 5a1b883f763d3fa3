import { isInFlight } from '../../../shared/files/file-status';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { isTrimmed } from '../../../shared/songs/upgrade/carried-settings';
import { nonEmptyString, numberOrNull } from '../../../shared/values/json';
import { playsVideo, songCanReplace } from './placement';

/** What this computer knows of an item of the store that is sold as a song and its video. */
export interface SongPackageLookups {
  /** By the details of the item that are kept here. */
  listsSongPackage(productId: string, variantId: string): boolean;
  /** The package is here or on its way. */
  songPackageComing(productId: string, variantId: string): boolean;
}

/** What a video slide says of the song that it could become; a slide never says both. */
export type VideoSongFacts = Pick<LegacySlideRow, 'video_song_notice' | 'awaits_song'>;

export function videoSongFacts(row: LegacySlideRow, lookups: SongPackageLookups): VideoSongFacts | null {
  const notice = videoSongNotice(row, lookups);
  if (notice) return { video_song_notice: notice };
  return awaitsSong(row, lookups) ? { awaits_song: true } : null;
}

/** A trimmed video stays one until the operator asks for the song: that would lose the trim. */
function videoSongNotice(
  row: LegacySlideRow,
  { listsSongPackage, songPackageComing }: SongPackageLookups,
): 'updating' | 'older-format' | null {
  const item = itemOf(row);
  if (!item) return null;
  if (isUpdateAsked(row) && songPackageComing(...item)) return 'updating';
  return isTrimmed({ ...row }) && listsSongPackage(...item) ? 'older-format' : null;
}

/** Whether the slide becomes its song as soon as it is downloaded, and is never shown as the video. */
function awaitsSong(row: LegacySlideRow, { listsSongPackage }: SongPackageLookups): boolean {
  const item = itemOf(row);
  if (!item || !row.catalogue_song) return false;
  const isHereOrComing = row.file_status === 'completed' || isInFlight(row.file_status);
  return !isHereOrComing && !isTrimmed({ ...row }) && !isUpdateAsked(row) && listsSongPackage(...item);
}

/** The store's item that a video slide plays; null for a slide that can't become a song. */
function itemOf(row: LegacySlideRow): [productId: string, variantId: string] | null {
  const { product_id: productId, variant_id: variantId } = row;
  if (!songCanReplace(row) || !playsVideo(row)) return null;
  return nonEmptyString(productId) && nonEmptyString(variantId) ? [productId, variantId] : null;
}

const isUpdateAsked = (row: LegacySlideRow) => numberOrNull(row.song_upgrade_requested_at) !== null;
