-- The version that made the import. For databases imported before it was recorded.
ALTER TABLE `migration_state` ADD COLUMN `app_version` text;
