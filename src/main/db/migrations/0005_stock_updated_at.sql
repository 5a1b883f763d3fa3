-- The catalogue's stamp of a stock file. For databases created before the catalogue sent stamps.
ALTER TABLE `files` ADD COLUMN `stock_updated_at` integer;
