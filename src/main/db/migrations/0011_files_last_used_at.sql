-- When the operator last used a download. For databases created before it was recorded.
ALTER TABLE `files` ADD COLUMN `last_used_at` integer;
