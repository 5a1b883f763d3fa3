-- The operator's title for their own file, and who set it. For databases created before files had one.
ALTER TABLE `files` ADD COLUMN `custom_title` text;--> statement-breakpoint
ALTER TABLE `files` ADD COLUMN `custom_title_set_here` integer;
