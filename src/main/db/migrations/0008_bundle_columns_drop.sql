-- Bundles are gone. For databases whose items still count as bundles.
ALTER TABLE `access` DROP COLUMN `is_bundle`;--> statement-breakpoint
ALTER TABLE `access` DROP COLUMN `bundle_item_count`;--> statement-breakpoint
ALTER TABLE `items_cache` DROP COLUMN `is_bundle`;--> statement-breakpoint
ALTER TABLE `items_cache` DROP COLUMN `bundle_item_count`;
