/*
 * Runs the lookups of named files against a real test database whose rows are picked to meet or
 * miss one condition each. Both tests only read, and the rows are set up afresh before each.
 */
import { beforeEach, expect, it } from 'vitest';
import { openTestDatabase, type TestDatabase } from '../../testing/open-test-database';
import { createNamedFiles, type NamedFiles } from './named-files';

let database: TestDatabase;
let files: NamedFiles;
beforeEach(() => {
  database = openTestDatabase();
  files = createNamedFiles(database.db);
  // 'coming' has never been completed, while 'updating' was at 50 and is being fetched again.
  // 'stems' has the wrong ending for a package, and the capitals in 'harbour-again' show that the
  // name is matched without regard to case.
  database.sqlite.exec(`
    INSERT INTO files (file_id, product_id, filename, status, completed_at, local_path) VALUES
      ('harbour', 'song', 'harbour-standard.zip', 'completed', 100, '/songs/harbour'),
      ('harbour-again', 'song', 'Harbour-STANDARD.zip', 'completed', 200, '/songs/harbour-again'),
      ('coming', 'song', 'coming-standard.zip', 'downloading', NULL, NULL),
      ('updating', 'song', 'updating-standard.zip', 'downloading', 50, '/songs/updating'),
      ('stems', 'song', 'harbour-full.zip', 'completed', 300, '/songs/harbour/full'),
      ('film', 'film', 'film.mp4', 'completed', 400, '/media/film.mp4');
    INSERT INTO access (product_id, thumbnail_url) VALUES ('film', 'https://shop.example/film');
    INSERT INTO image_cache (remote_url, local_path, status) VALUES ('https://shop.example/film', '/cache/film', 'cached');
  `);
});

it('reads the files that slides name, with the pictures of their items', () => {
  // Of four ids two remain: 'gone' has no row, and the repeated film takes one entry in the map.
  const named = files.getNamedFiles(['film', 'gone', 'coming', 'film']);
  expect([...named.keys()].sort()).toEqual(['coming', 'film']);
  expect(named.get('film')).toMatchObject({ localPath: '/media/film.mp4', thumbnailPath: '/cache/film' });
  expect(files.getNamedFiles([]).size).toBe(0);
});

it('lists the packages of songs that are here, the last to arrive first', () => {
  // The order follows completion times 200, 100 and 50. The stems at 300 and the film at 400 would
  // come first if the name were not tested.
  expect(files.getLandedSongs().map(({ fileId }) => fileId)).toEqual(['harbour-again', 'harbour', 'updating']);
});
