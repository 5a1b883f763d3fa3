-- The operator's file behind the application's copy. For databases created before copies were kept.
ALTER TABLE `files` ADD COLUMN `original_path` text;
