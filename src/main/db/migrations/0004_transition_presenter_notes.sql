-- Notes of a connector. For databases created before connectors had any.
ALTER TABLE `playlist_transitions` ADD COLUMN `presenter_notes` text;
