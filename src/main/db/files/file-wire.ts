/*
 * Turns a row of `files`, in camelCase and perhaps only partly read, into the snake_case record
 * that a window receives. Every key is present in the result, so a window may meet null but no
 * missing field. Most values pass through unchanged; the custom title mark becomes a boolean, and
 * whether the file is the operator's own is worked out from its access type.
 */
import { isUserMedia } from '../../../shared/files/access-type';
import type { DownloadedFile } from '../../../shared/files/file-row';
import type { FileRow } from '../schema';

/** A file's row, or what a read selected of it. */
export type SelectedFile = Pick<FileRow, 'fileId' | 'productId'> & Partial<FileRow>;

/** The row as it leaves for a window: every column under its own name, null where the read didn't select it. */
export function projectFileRow(row: SelectedFile): DownloadedFile {
  // `??` steps in for undefined and null alone, so a progress of 0 or a variantId of '' arrives as
  // it is, where `||` would give null. The title mark is stored as a number: 1 gives true, 0 gives
  // false, and a read without it gives null. A read that needs `user_media` has to select
  // `accessType`, or the check is handed undefined.
  return {
    file_id: row.fileId,
    product_id: row.productId,
    variant_id: row.variantId ?? null,
    store_title: row.storeTitle ?? null,
    product_title: row.productTitle ?? null,
    variant_title: row.variantTitle ?? null,
    filename: row.filename ?? null,
    extension: row.extension ?? null,
    media_type: row.mediaType ?? null,
    file_size: row.fileSize ?? null,
    duration_seconds: row.durationSeconds ?? null,
    duration_formatted: row.durationFormatted ?? null,
    resolution: row.resolution ?? null,
    local_path: row.localPath ?? null,
    preview_local_path: row.previewLocalPath ?? null,
    preview_image_path: row.previewImagePath ?? null,
    serve_endpoint: row.serveEndpoint ?? null,
    preview_endpoint: row.previewEndpoint ?? null,
    r2_key: row.r2Key ?? null,
    status: row.status ?? null,
    progress: row.progress ?? null,
    downloaded_bytes: row.downloadedBytes ?? null,
    total_bytes: row.totalBytes ?? null,
    serve_id: row.serveId ?? null,
    error_message: row.errorMessage ?? null,
    retry_count: row.retryCount ?? null,
    network_retry_resets: row.networkRetryResets ?? null,
    priority: row.priority ?? null,
    access_type: row.accessType ?? null,
    content_hash: row.contentHash ?? null,
    stock_key: row.stockKey ?? null,
    stock_updated_at: row.stockUpdatedAt ?? null,
    source_playlist_id: row.sourcePlaylistId ?? null,
    content_removed_at: row.contentRemovedAt ?? null,
    needs_refresh: row.needsRefresh ?? null,
    report_playback: row.reportPlayback ?? null,
    tier: row.tier ?? null,
    created_at: row.createdAt ?? null,
    started_at: row.startedAt ?? null,
    completed_at: row.completedAt ?? null,
    updated_at: row.updatedAt ?? null,
    last_used_at: row.lastUsedAt ?? null,
    superseded_at: row.supersededAt ?? null,
    original_path: row.originalPath ?? null,
    custom_title: row.customTitle ?? null,
    custom_title_set_here: typeof row.customTitleSetHere === 'number' ? row.customTitleSetHere !== 0 : null,
    lapses: row.lapses ?? null,
    playback_fault: row.playbackFault ?? null,
    user_media: isUserMedia(row.accessType),
  };
}

/**
 * A row is an object and so truthy, which lets `&&` go on to project it; null comes back as null,
 * not as a record full of nulls.
 */
export const projectFileRowOrNull = (row: SelectedFile | null): DownloadedFile | null => row && projectFileRow(row);
