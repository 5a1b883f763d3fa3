import type { AccessType } from '../playback/prepared-slide';
import type { FileStatus } from './file-status';
import type { PlaybackFault } from './playback-fault';

/** One file of this computer's library as the windows read it, by column name; times are Unix seconds. */
export interface DownloadedFile {
  readonly file_id: string;
  readonly product_id: string;
  readonly variant_id: string | null;
  readonly store_title: string | null;
  readonly product_title: string | null;
  readonly variant_title: string | null;
  readonly filename: string | null;
  readonly extension: string | null;
  /** "video", "audio", "image", "multitrack", "multitrack-stems", or another word of the catalogue's. */
  readonly media_type: string | null;
  readonly file_size: number | null;
  readonly duration_seconds: number | null;
  readonly duration_formatted: string | null;
  readonly resolution: string | null;
  readonly local_path: string | null;
  readonly preview_local_path: string | null;
  readonly preview_image_path: string | null;
  readonly serve_endpoint: string | null;
  readonly preview_endpoint: string | null;
  readonly r2_key: string | null;
  readonly status: FileStatus | null;
  /** Per cent. */
  readonly progress: number | null;
  readonly downloaded_bytes: number | null;
  readonly total_bytes: number | null;
  readonly serve_id: string | null;
  readonly error_message: string | null;
  readonly retry_count: number | null;
  readonly network_retry_resets: number | null;
  readonly priority: number | null;
  readonly access_type: AccessType | null;
  readonly content_hash: string | null;
  readonly stock_key: string | null;
  readonly stock_updated_at: number | null;
  readonly source_playlist_id: string | null;
  readonly content_removed_at: number | null;
  readonly needs_refresh: number | null;
  readonly report_playback: number | null;
  readonly tier: string | null;
  readonly created_at: number | null;
  readonly started_at: number | null;
  readonly completed_at: number | null;
  readonly updated_at: number | null;
  readonly last_used_at: number | null;
  readonly superseded_at: number | null;
  readonly original_path: string | null;
  readonly custom_title: string | null;
  readonly custom_title_set_here: boolean | null;
  /** A subscription holds it; null is 0. */
  readonly lapses: number | null;
  readonly playback_fault: PlaybackFault | null;
  /** The operator's own file. */
  readonly user_media: boolean;
  /** The picture of its item: on this computer, and at the service. Told only of a file that is asked for by itself. */
  readonly thumbnail_path?: string | null;
  readonly thumbnail_url?: string | null;
  /** The copy that was here before stays and plays until the new one has landed. */
  readonly held_copy?: true;
}

/** A file as the place knows it that names it. */
export interface PlacedFile {
  /** Null for one that this computer doesn't know. */
  readonly file: DownloadedFile | null;
  readonly isComing: boolean;
  readonly hasFailed: boolean;
}
