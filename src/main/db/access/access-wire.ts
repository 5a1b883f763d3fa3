import type { DownloadedMediaItem } from '../../../shared/ipc/downloads';
import type { AccessWithThumbnail } from './access-repository';

/** The row as it leaves for a window. */
export const projectHeldItem = (row: AccessWithThumbnail): DownloadedMediaItem => ({
  product_id: row.productId,
  variant_id: row.variantId,
  lapses: row.lapses,
  store_id: row.storeId,
  store_title: row.storeTitle,
  product_title: row.productTitle,
  variant_title: row.variantTitle,
  thumbnail_url: row.thumbnailUrl,
  has_downloads: row.hasDownloads,
  has_downloaded_media: row.hasDownloadedMedia,
  download_complete: row.downloadComplete,
  downloaded_files: row.downloadedFiles,
  total_files: row.totalFiles,
  variant_descriptor: row.variantDescriptor,
  synced_at: row.syncedAt,
  created_at: row.createdAt,
  updated_at: row.updatedAt,
  thumbnail_path: row.thumbnailPath,
});
