/*
 * Flattens a slide record into the one-level row that the windows read. The slide's own columns
 * are copied first, then come those that are projected from its layers, then the file's, when it
 * was read with one. Four flags close the row, worked out from the file's access type and product.
 * Nothing is stored or changed here: every call builds a new row from the record alone.
 */
import { isCatalogueSong, isStock, isUserMedia, isVocalGated } from '../../../shared/files/access-type';
import type { LegacySlideRow, SlideFileColumns } from '../../../shared/playlists/playlist-rows';
import { awaitedReference } from '../../../shared/slides/awaited-files';
import { projectAsPlayed } from '../../../shared/slides/legacy/project';
import { textOrNull } from '../../../shared/values/json';
import type { SlideWithFile } from '../../db/slides/files/slides-with-files';
import type { SlideRecord } from '../../db/slides/slide-reads';

/**
 * A slide as the windows read it. Only one that was read with its file has that file's columns; without them nothing is
 * known of where the media came from.
 */
export function projectSlide(slide: SlideRecord | SlideWithFile): LegacySlideRow {
  // Whether the property exists decides, not its value: a slide that was read with its file still
  // counts as such when the title is null.
  const file = 'fileTitle' in slide ? slide : null;
  const accessType = file?.accessType ?? null;
  const productId = file?.productId ?? null;
  // The order of the spreads matters, since a later one wins over an earlier key of the same name.
  // Without a file the second spread adds no key at all, so those columns are absent rather than
  // null.
  return {
    id: slide.id,
    server_id: slide.serverId,
    playlist_id: slide.playlistId,
    position: slide.position,
    group_id: slide.groupId,
    service_role: slide.serviceRole,
    custom_title: slide.customTitle,
    presenter_notes: slide.presenterNotes,
    availability_status: slide.availabilityStatus ?? 'available',
    last_availability_check: slide.lastAvailabilityCheck,
    created_at: slide.createdAt,
    timing_resolved_seconds: slide.timingResolvedSeconds,
    primary_file_id: slide.primaryFileId,
    layers: slide.layers,
    song_reset_at: slide.songResetAt,
    song_upgrade_requested_at: slide.songUpgradeRequestedAt,
    ...projectAsPlayed(slide.layers, accessType, productId),
    ...(file && fileColumns(file)),
    catalogue_song: isCatalogueSong(accessType),
    user_media: isUserMedia(accessType),
    vocal_gated: isVocalGated(accessType, productId),
    stock: isStock(accessType, productId),
  };
}

/** Several of these names aren't those of the file's own columns. */
function fileColumns(file: SlideWithFile): SlideFileColumns {
  // The type falls back on the awaited reference of the primary slot: no stored type and a
  // reference that says `video` give `video`.
  return {
    product_id: file.productId,
    variant_id: file.variantId,
    store_title: file.storeTitle,
    product_title: file.productTitle,
    variant_title: file.variantTitle,
    file_title: file.fileTitle,
    extension: file.extension,
    // One that hasn't come yet is drawn as what it will be.
    media_type: file.mediaType ?? textOrNull(awaitedReference(file.layers, 'primary')?.media_type),
    local_path: file.localPath,
    file_size: file.fileSize,
    duration_seconds: file.durationSeconds,
    duration_formatted: file.durationFormatted,
    resolution: file.resolution,
    preview_local_path: file.previewLocalPath,
    preview_image_path: file.previewImagePath,
    preview_endpoint: file.previewEndpoint,
    file_status: file.fileStatus,
    file_progress: file.fileProgress,
    access_type: file.accessType,
    content_removed_at: file.contentRemovedAt,
    serve_id: file.serveId,
    serve_endpoint: file.serveEndpoint,
    report_playback: file.reportPlayback,
    content_hash: file.contentHash,
    stock_key: file.stockKey,
    r2_key: file.r2Key,
    playback_fault: file.playbackFault,
    thumbnail_url: file.thumbnailUrl,
    thumbnail_path: file.thumbnailPath,
  };
}
