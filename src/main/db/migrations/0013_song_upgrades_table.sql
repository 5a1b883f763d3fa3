-- Upgrades to multitrack, under way or still to be undone. For databases without the table.
CREATE TABLE `song_upgrades` (
  `product_id` text NOT NULL,
  `variant_id` text NOT NULL,
  `video_file_ids` text NOT NULL,
  `requested_at` integer NOT NULL,
  `upgraded_at` integer,
  `package_file_id` text,
  `changed_slides` text,
  PRIMARY KEY (`product_id`, `variant_id`)
);
