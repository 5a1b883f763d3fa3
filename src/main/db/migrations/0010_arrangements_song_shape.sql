-- An arrangement belongs to a song. For databases whose arrangements belong to a product: none was ever written.
DROP INDEX IF EXISTS `idx_arrangements_product`;--> statement-breakpoint
DROP INDEX IF EXISTS `idx_arrangements_based_on`;--> statement-breakpoint
DROP TABLE `arrangements`;--> statement-breakpoint
CREATE TABLE `arrangements` (
  `id` text PRIMARY KEY NOT NULL,
  `song_id` text NOT NULL,
  `file_id` text,
  `name` text NOT NULL,
  `revision` integer DEFAULT 1 NOT NULL,
  `based_on` text,
  `arrangement` text NOT NULL,
  `background_type` text,
  `background_id` text,
  `key_offset` integer DEFAULT 0 NOT NULL,
  `tempo_percent` integer DEFAULT 0 NOT NULL,
  `lines_per_page` integer,
  `chord_mode` text,
  `musicians_view` text,
  `created_at` integer NOT NULL,
  `updated_at` integer NOT NULL,
  `last_used_at` integer,
  FOREIGN KEY (`based_on`) REFERENCES `arrangements`(`id`) ON UPDATE no action ON DELETE set null
);
--> statement-breakpoint
CREATE INDEX `idx_arrangements_song` ON `arrangements` (`song_id`);--> statement-breakpoint
CREATE INDEX `idx_arrangements_based_on` ON `arrangements` (`based_on`);
