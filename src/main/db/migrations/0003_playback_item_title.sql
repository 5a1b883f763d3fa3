-- The title of what was played. For databases created before reports carried it.
ALTER TABLE `playback_events` ADD COLUMN `item_title` text;
