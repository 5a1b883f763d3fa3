-- What the imported file looked like. For databases imported before it was recorded.
ALTER TABLE `migration_state` ADD COLUMN `source_fingerprint` text;
