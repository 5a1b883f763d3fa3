CREATE TABLE `access` (
  `product_id` text NOT NULL,
  `variant_id` text DEFAULT '',
  `store_id` text,
  `store_title` text,
  `product_title` text,
  `variant_title` text,
  `thumbnail_url` text,
  `has_downloads` integer DEFAULT 0,
  `has_downloaded_media` integer DEFAULT 0,
  `download_complete` integer DEFAULT 0,
  `downloaded_files` integer DEFAULT 0,
  `total_files` integer DEFAULT 0,
  `variant_descriptor` text,
  `synced_at` integer,
  `created_at` integer,
  `updated_at` integer,
  `lapses` integer,
  PRIMARY KEY (`product_id`, `variant_id`)
);
--> statement-breakpoint
CREATE INDEX `idx_access_store` ON `access` (`store_id`);--> statement-breakpoint
CREATE INDEX `idx_access_downloads` ON `access` (`has_downloads`);--> statement-breakpoint
CREATE INDEX `idx_access_downloaded_media` ON `access` (`has_downloaded_media`);--> statement-breakpoint
CREATE TABLE `arrangements` (
  `id` text PRIMARY KEY NOT NULL,
  `song_id` text NOT NULL,
  `file_id` text,
  `name` text NOT NULL,
  `revision` integer DEFAULT 1 NOT NULL,
  `based_on` text,
  `arrangement` text NOT NULL,
  `background_type` text,
  `background_id` text,
  `key_offset` integer DEFAULT 0 NOT NULL,
  `tempo_percent` integer DEFAULT 0 NOT NULL,
  `capo_fret` integer,
  `lines_per_page` integer,
  `chord_mode` text,
  `musicians_view` text,
  `created_at` integer NOT NULL,
  `updated_at` integer NOT NULL,
  `last_used_at` integer,
  FOREIGN KEY (`based_on`) REFERENCES `arrangements`(`id`) ON UPDATE no action ON DELETE set null
);
--> statement-breakpoint
CREATE INDEX `idx_arrangements_song` ON `arrangements` (`song_id`);--> statement-breakpoint
CREATE INDEX `idx_arrangements_based_on` ON `arrangements` (`based_on`);--> statement-breakpoint
CREATE TABLE `cloud_playlist_stubs` (
  `server_id` text PRIMARY KEY,
  `title` text,
  `min_app_version` text NOT NULL,
  `cloud_updated_at` integer,
  `stored_at` integer NOT NULL
);
--> statement-breakpoint
CREATE TABLE `files` (
  `file_id` text PRIMARY KEY NOT NULL,
  `product_id` text NOT NULL,
  `variant_id` text DEFAULT '',
  `store_title` text,
  `product_title` text,
  `variant_title` text,
  `filename` text,
  `extension` text,
  `media_type` text,
  `file_size` integer,
  `duration_seconds` real,
  `duration_formatted` text,
  `resolution` text,
  `local_path` text,
  `preview_local_path` text,
  `preview_image_path` text,
  `serve_endpoint` text,
  `preview_endpoint` text,
  `r2_key` text,
  `status` text DEFAULT 'pending',
  `progress` integer DEFAULT 0,
  `downloaded_bytes` integer DEFAULT 0,
  `total_bytes` integer DEFAULT 0,
  `serve_id` text,
  `error_message` text,
  `retry_count` integer DEFAULT 0,
  `network_retry_resets` integer DEFAULT 0,
  `priority` integer DEFAULT 0,
  `access_type` text,
  `content_hash` text,
  `stock_key` text,
  `stock_updated_at` integer,
  `source_playlist_id` text,
  `content_removed_at` integer,
  `needs_refresh` integer DEFAULT 0,
  `report_playback` integer DEFAULT 0,
  `tier` text,
  `created_at` integer,
  `started_at` integer,
  `completed_at` integer,
  `updated_at` integer,
  `last_used_at` integer,
  `superseded_at` integer,
  `original_path` text,
  `custom_title` text,
  `custom_title_set_here` integer,
  `lapses` integer,
  `playback_fault` text
);
--> statement-breakpoint
CREATE INDEX `idx_files_status` ON `files` (`status`);--> statement-breakpoint
CREATE INDEX `idx_files_product` ON `files` (`product_id`);--> statement-breakpoint
CREATE INDEX `idx_files_variant` ON `files` (`variant_id`);--> statement-breakpoint
CREATE INDEX `idx_files_content_hash` ON `files` (`content_hash`);--> statement-breakpoint
CREATE INDEX `idx_files_stock_key` ON `files` (`stock_key`);--> statement-breakpoint
CREATE TABLE `image_cache` (
  `remote_url` text PRIMARY KEY NOT NULL,
  `local_path` text,
  `file_size` integer,
  `status` text DEFAULT 'pending',
  `last_accessed_at` integer,
  `created_at` integer,
  `updated_at` integer
);
--> statement-breakpoint
CREATE INDEX `idx_image_cache_status` ON `image_cache` (`status`);--> statement-breakpoint
CREATE TABLE `items_cache` (
  `product_id` text NOT NULL,
  `variant_id` text DEFAULT '',
  `description` text,
  `thumbnail_url` text,
  `file_count` integer DEFAULT 0,
  `detail_json` text,
  `created_at` integer,
  `updated_at` integer,
  PRIMARY KEY (`product_id`, `variant_id`)
);
--> statement-breakpoint
CREATE TABLE `migration_state` (
  `id` text PRIMARY KEY NOT NULL,
  `source_file` text NOT NULL,
  `source_schema_version` integer NOT NULL,
  `completed_at` integer NOT NULL,
  `row_counts` text NOT NULL,
  `checksums` text NOT NULL,
  `app_version` text,
  `source_fingerprint` text
);
--> statement-breakpoint
CREATE TABLE `playback_events` (
  `id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
  `session_id` text NOT NULL,
  `serve_id` text NOT NULL,
  `file_id` text NOT NULL,
  `event` text NOT NULL,
  `context` text,
  `milestone` text,
  `position` integer,
  `duration_played` integer,
  `error` text,
  `event_timestamp` text NOT NULL,
  `created_at` integer NOT NULL,
  `sent_at` integer,
  `rejected` integer DEFAULT 0,
  `item_title` text
);
--> statement-breakpoint
CREATE INDEX `idx_playback_events_unsent` ON `playback_events` (`sent_at`);--> statement-breakpoint
CREATE INDEX `idx_playback_events_session` ON `playback_events` (`session_id`);--> statement-breakpoint
CREATE INDEX `idx_playback_events_serve` ON `playback_events` (`serve_id`);--> statement-breakpoint
CREATE TABLE `playback_positions` (
  `product_id` text NOT NULL,
  `variant_id` text NOT NULL,
  `file_id` text NOT NULL,
  `position` real NOT NULL,
  `duration` real NOT NULL,
  `updated_at` integer NOT NULL,
  PRIMARY KEY (`product_id`, `variant_id`, `file_id`)
);
--> statement-breakpoint
CREATE TABLE `playlist_slides` (
  `id` text PRIMARY KEY NOT NULL,
  `server_id` text,
  `playlist_id` text NOT NULL,
  `position` integer NOT NULL,
  `group_id` text,
  `service_role` text,
  `custom_title` text,
  `presenter_notes` text,
  `availability_status` text DEFAULT 'available',
  `last_availability_check` integer,
  `created_at` integer NOT NULL,
  `layers` text NOT NULL,
  `timing_resolved_seconds` real,
  `primary_file_id` text,
  `song_reset_at` integer,
  `song_upgrade_requested_at` integer,
  FOREIGN KEY (`playlist_id`) REFERENCES `playlists`(`id`) ON UPDATE no action ON DELETE cascade,
  FOREIGN KEY (`primary_file_id`) REFERENCES `files`(`file_id`) ON UPDATE no action ON DELETE cascade,
  CONSTRAINT `playlist_slides_layers_json` CHECK (json_valid(`layers`))
);
--> statement-breakpoint
CREATE UNIQUE INDEX `idx_playlist_slides_position` ON `playlist_slides` (`playlist_id`, `position`);--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_playlist` ON `playlist_slides` (`playlist_id`);--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_file` ON `playlist_slides` (`primary_file_id`);--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_group` ON `playlist_slides` (`group_id`);--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_visual_file` ON `playlist_slides` (json_extract(`layers`, '$.visual.file_id')) WHERE json_extract(`layers`, '$.visual.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_backdrop` ON `playlist_slides` (json_extract(`layers`, '$.visual.backdrop.file_id')) WHERE json_extract(`layers`, '$.visual.backdrop.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_sound` ON `playlist_slides` (json_extract(`layers`, '$.audio.primary.file_id')) WHERE json_extract(`layers`, '$.audio.primary.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_bed` ON `playlist_slides` (json_extract(`layers`, '$.audio.background.file_id')) WHERE json_extract(`layers`, '$.audio.background.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_song_background` ON `playlist_slides` (json_extract(`layers`, '$.song.backgroundId')) WHERE json_extract(`layers`, '$.song.backgroundId') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_song_package` ON `playlist_slides` (json_extract(`layers`, '$.song.fileId')) WHERE json_extract(`layers`, '$.song.fileId') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_song` ON `playlist_slides` (json_extract(`layers`, '$.song.songId')) WHERE json_extract(`layers`, '$.song.songId') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_preview` ON `playlist_slides` (json_extract(`layers`, '$.visual.preview_url')) WHERE json_extract(`layers`, '$.visual.preview_url') IS NOT NULL;--> statement-breakpoint
CREATE TABLE `playlist_transitions` (
  `id` text PRIMARY KEY NOT NULL,
  `server_id` text,
  `playlist_id` text NOT NULL,
  `from_slide_id` text NOT NULL,
  `type` text DEFAULT 'cut',
  `overlap_duration_seconds` real DEFAULT 2,
  `fade_out_duration_seconds` real,
  `fade_in_duration_seconds` real,
  `fade_out_start_seconds` real,
  `auto_pad_config` text,
  `presenter_notes` text,
  FOREIGN KEY (`playlist_id`) REFERENCES `playlists`(`id`) ON UPDATE no action ON DELETE cascade,
  FOREIGN KEY (`from_slide_id`) REFERENCES `playlist_slides`(`id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE UNIQUE INDEX `idx_playlist_transitions_slide` ON `playlist_transitions` (`from_slide_id`);--> statement-breakpoint
CREATE INDEX `idx_playlist_transitions_playlist` ON `playlist_transitions` (`playlist_id`);--> statement-breakpoint
CREATE INDEX `idx_playlist_transitions_backdrop` ON `playlist_transitions` (CASE WHEN json_valid(`auto_pad_config`) THEN json_extract(`auto_pad_config`, '$.background.file_id') END);--> statement-breakpoint
CREATE TABLE `playlists` (
  `id` text PRIMARY KEY NOT NULL,
  `server_id` text,
  `title` text NOT NULL,
  `description` text,
  `thumbnail_file_id` text,
  `created_at` integer NOT NULL,
  `updated_at` integer NOT NULL,
  `last_played_at` integer,
  `last_validated_at` integer,
  `total_duration_seconds` integer,
  `slide_count` integer DEFAULT 0,
  `final_action` text DEFAULT 'pause',
  `first_download_at` text,
  `default_id` text
);
--> statement-breakpoint
CREATE TABLE `product_variant_files` (
  `product_id` text NOT NULL,
  `variant_id` text DEFAULT '' NOT NULL,
  `file_id` text NOT NULL,
  PRIMARY KEY (`product_id`, `variant_id`, `file_id`),
  FOREIGN KEY (`file_id`) REFERENCES `files`(`file_id`) ON UPDATE no action ON DELETE cascade
);
--> statement-breakpoint
CREATE INDEX `idx_product_variant_files_file` ON `product_variant_files` (`file_id`);--> statement-breakpoint
CREATE TABLE `song_upgrades` (
  `product_id` text NOT NULL,
  `variant_id` text NOT NULL,
  `video_file_ids` text NOT NULL,
  `requested_at` integer NOT NULL,
  `upgraded_at` integer,
  `package_file_id` text,
  `changed_slides` text,
  PRIMARY KEY (`product_id`, `variant_id`)
);
--> statement-breakpoint
CREATE TABLE `sync_state` (
  `key` text PRIMARY KEY NOT NULL,
  `value` text,
  `updated_at` integer
);
