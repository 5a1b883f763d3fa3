-- A trimmed video slide that is to become its song. For databases created before it could wait.
ALTER TABLE `playlist_slides` ADD COLUMN `song_upgrade_requested_at` integer;
