import type { PlaybackFault } from '../files/playback-fault';
import type { AccessType, PreparedTransition } from '../playback/prepared-slide';
import type { FinalAction } from '../playback/session-records';
import type { SlideDocument } from '../slides/document';
import type { LegacyCells } from '../slides/legacy/columns';
import type { ShownBackground } from '../slides/look/song-background';
import type { ServiceRole } from '../slides/service-role';

/** A playlist as the windows read it, by column name; times are Unix seconds. */
export interface LegacyPlaylistRow {
  readonly id: string;
  /** The playlist's id in the account. */
  readonly server_id: string | null;
  readonly title: string;
  readonly description: string | null;
  readonly thumbnail_file_id: string | null;
  readonly created_at: number;
  readonly updated_at: number;
  readonly last_played_at: number | null;
  readonly last_validated_at: number | null;
  readonly total_duration_seconds: number | null;
  readonly slide_count: number;
  readonly final_action: FinalAction;
  /** ISO 8601. */
  readonly first_download_at: string | null;
  /** The included playlist that it was installed from. */
  readonly default_id: string | null;
  /** Nothing writes it yet. */
  readonly default_kind: null;
}

export type SlideAvailability =
  'available' | 'missing' | 'missing_local' | 'media_expired' | 'removed' | 'content_removed';

/**
 * A slide: its own columns, what its document says in the older columns, and where it was read with its file, that. Only then
 * are the key, tempo and vocals of own and stock media told as they play, whatever is stored.
 */
export interface LegacySlideRow extends LegacyCells, Partial<SlideFileColumns> {
  readonly id: string;
  readonly server_id: string | null;
  readonly playlist_id: string;
  /** Counts every row of the playlist, slideshow children included. */
  readonly position: number;
  /** The slideshow that a child belongs to. */
  readonly group_id: string | null;
  readonly service_role: ServiceRole | null;
  readonly custom_title: string | null;
  readonly presenter_notes: string | null;
  readonly availability_status: SlideAvailability;
  readonly last_availability_check: number | null;
  readonly created_at: number;
  readonly timing_resolved_seconds: number | null;
  readonly primary_file_id: string | null;
  readonly layers: SlideDocument;
  /** When the song slide asked to be reviewed. */
  readonly song_reset_at: number | null;
  readonly song_upgrade_requested_at: number | null;
  /** The media came from the store's catalogue. */
  readonly catalogue_song: boolean;
  readonly user_media: boolean;
  /** The media has no vocals apart. */
  readonly vocal_gated: boolean;
  readonly stock: boolean;
  /** On a slideshow's row: the key of its bed. */
  readonly bed_key?: string | null;
  readonly song?: SongSlideView;
  readonly video_song_notice?: 'updating' | 'older-format';
  /** The slide becomes its song once that is downloaded. */
  readonly awaits_song?: true;
}

/** The columns of a slide's own file. */
export interface SlideFileColumns {
  readonly product_id: string | null;
  readonly variant_id: string | null;
  readonly store_title: string | null;
  readonly product_title: string | null;
  readonly variant_title: string | null;
  readonly file_title: string | null;
  readonly extension: string | null;
  readonly media_type: string | null;
  readonly local_path: string | null;
  readonly file_size: number | null;
  readonly duration_seconds: number | null;
  readonly duration_formatted: string | null;
  readonly resolution: string | null;
  readonly preview_local_path: string | null;
  readonly preview_image_path: string | null;
  readonly preview_endpoint: string | null;
  readonly file_status: string | null;
  readonly file_progress: number | null;
  readonly access_type: AccessType | null;
  readonly content_removed_at: number | null;
  readonly serve_id: string | null;
  readonly serve_endpoint: string | null;
  readonly report_playback: boolean | number | null;
  readonly content_hash: string | null;
  readonly stock_key: string | null;
  readonly r2_key: string | null;
  readonly playback_fault: PlaybackFault | null;
  readonly thumbnail_url: string | null;
  readonly thumbnail_path: string | null;
}

/** A song slide as the editor draws it; a fact of the song itself is null while the song isn't on this computer. */
export interface SongSlideView {
  readonly songId: string;
  readonly packageFileId: string | null;
  readonly title: string | null;
  /** What is still known of a song whose download has gone. */
  readonly keepsake: { readonly title: string | null; readonly posterUrl: string | null } | null;
  readonly artworkUrl: string | null;
  readonly author: string | null;
  readonly ccli: string | null;
  readonly copyright: string | null;
  readonly key: string | null;
  readonly keyOffset: number;
  readonly tempoPercent: number;
  readonly durationSec: number;
  readonly background: ShownBackground | null;
  readonly arrangementName: string | null;
  readonly playlistOnly: boolean;
  readonly revertsTo: NamedArrangement | null;
  /** The followed arrangement's name, once it has been saved again. */
  readonly newerArrangement: string | null;
  readonly needsReview: boolean;
  readonly simpleControls: boolean;
  readonly hasVocals: boolean;
  readonly fullMixAsked: boolean;
  readonly fullMixHere: boolean;
  readonly master: number;
  readonly vocalLevel: number;
}

export interface NamedArrangement {
  readonly id: string;
  readonly name: string;
}

/** The connector by which a slide is left. */
export interface LegacyTransitionRow {
  readonly id: string;
  readonly server_id: string | null;
  readonly playlist_id: string;
  readonly from_slide_id: string;
  readonly type: PreparedTransition['type'];
  readonly overlap_duration_seconds: number | null;
  readonly fade_out_duration_seconds: number | null;
  readonly fade_in_duration_seconds: number | null;
  readonly fade_out_start_seconds: number | null;
  readonly auto_pad_config: string | null;
  readonly presenter_notes: string | null;
}

export interface LegacySlideWithTransition extends LegacySlideRow {
  readonly transition: LegacyTransitionRow | null;
}

export type PlaylistThumbnail =
  { readonly kind: 'image'; readonly url: string } | { readonly kind: 'song'; readonly song: SongSlideView };
