-- Whether a subscription holds the item. For databases created before it was kept.
ALTER TABLE `files` ADD COLUMN `lapses` integer;--> statement-breakpoint
ALTER TABLE `access` ADD COLUMN `lapses` integer;
