-- Store access is one kind, and the table of what the operator holds is called `access`; what a subscription holds is still
-- told. For databases that still have the table `library`.
ALTER TABLE `files` ADD COLUMN `lapses` integer;--> statement-breakpoint
UPDATE `files` SET `lapses` = 1 WHERE `access_type` = 'subscription';--> statement-breakpoint
UPDATE `files` SET `access_type` = 'store' WHERE `access_type` IS NULL OR `access_type` IN ('subscription', 'free', 'library', '');--> statement-breakpoint
ALTER TABLE `library` RENAME TO `access`;--> statement-breakpoint
ALTER TABLE `access` ADD COLUMN `lapses` integer;--> statement-breakpoint
UPDATE `access` SET `lapses` = 1 WHERE `source` = 'subscription';--> statement-breakpoint
DROP INDEX IF EXISTS `idx_library_source`;--> statement-breakpoint
ALTER TABLE `access` DROP COLUMN `source`;--> statement-breakpoint
DROP INDEX IF EXISTS `idx_library_store`;--> statement-breakpoint
DROP INDEX IF EXISTS `idx_library_downloads`;--> statement-breakpoint
DROP INDEX IF EXISTS `idx_library_downloaded_media`;--> statement-breakpoint
CREATE INDEX `idx_access_store` ON `access` (`store_id`);--> statement-breakpoint
CREATE INDEX `idx_access_downloads` ON `access` (`has_downloads`);--> statement-breakpoint
CREATE INDEX `idx_access_downloaded_media` ON `access` (`has_downloaded_media`);
