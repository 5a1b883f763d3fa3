-- What this computer can't play of a file. For databases created before it was kept.
ALTER TABLE `files` ADD COLUMN `playback_fault` text;
