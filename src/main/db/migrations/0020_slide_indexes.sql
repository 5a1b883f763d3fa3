-- Slides and pads are found by what their documents name. For databases in which each search reads all of them.
CREATE INDEX `idx_playlist_slides_visual_file` ON `playlist_slides` (json_extract(`layers`, '$.visual.file_id')) WHERE json_extract(`layers`, '$.visual.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_backdrop` ON `playlist_slides` (json_extract(`layers`, '$.visual.backdrop.file_id')) WHERE json_extract(`layers`, '$.visual.backdrop.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_sound` ON `playlist_slides` (json_extract(`layers`, '$.audio.primary.file_id')) WHERE json_extract(`layers`, '$.audio.primary.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_bed` ON `playlist_slides` (json_extract(`layers`, '$.audio.background.file_id')) WHERE json_extract(`layers`, '$.audio.background.file_id') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_song_background` ON `playlist_slides` (json_extract(`layers`, '$.song.backgroundId')) WHERE json_extract(`layers`, '$.song.backgroundId') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_song_package` ON `playlist_slides` (json_extract(`layers`, '$.song.fileId')) WHERE json_extract(`layers`, '$.song.fileId') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_song` ON `playlist_slides` (json_extract(`layers`, '$.song.songId')) WHERE json_extract(`layers`, '$.song.songId') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_slides_preview` ON `playlist_slides` (json_extract(`layers`, '$.visual.preview_url')) WHERE json_extract(`layers`, '$.visual.preview_url') IS NOT NULL;--> statement-breakpoint
CREATE INDEX `idx_playlist_transitions_backdrop` ON `playlist_transitions` (CASE WHEN json_valid(`auto_pad_config`) THEN json_extract(`auto_pad_config`, '$.background.file_id') END);
