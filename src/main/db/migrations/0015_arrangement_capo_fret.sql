-- The capo of an arrangement's chords. For databases created before capos were kept.
ALTER TABLE `arrangements` ADD COLUMN `capo_fret` integer;
