-- What becoming a multitrack song leaves behind. For databases created before songs could.
ALTER TABLE `playlist_slides` ADD COLUMN `song_reset_at` integer;--> statement-breakpoint
ALTER TABLE `files` ADD COLUMN `superseded_at` integer;
