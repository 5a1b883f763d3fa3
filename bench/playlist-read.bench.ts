import { createPlaylistRepository } from '../src/main/db/playlists/playlist-repository';
import { createTestDatabase } from '../src/main/db/testing/test-database';
import { legacyRows } from '../src/shared/legacy-slides/fixtures/legacy-rows';
import { lift } from '../src/shared/legacy-slides/lift';
import { compare } from './compare';

// A playlist with every kind of slide, as the editor and a service open it: with the files, the items' pictures and the
// names that are shown. Against its bare rows from one statement, their documents parsed.
const SLIDES = 1000;

const { db, sqlite, ports } = createTestDatabase();
const repository = createPlaylistRepository(ports);
const playlistId = repository.create({ title: 'Sunday' }).id;

const addFile = sqlite.prepare(`
  INSERT INTO files (file_id, product_id, product_title, filename, extension, media_type, duration_seconds, local_path,
    status, access_type) VALUES (@id, @id, 'A song', 'song.mp4', 'mp4', @mediaType, 200, '/media/song.mp4', 'completed', 'store')`);
const addItem = sqlite.prepare(
  "INSERT INTO access (product_id, thumbnail_url) VALUES (@id, 'https://shop.example/' || @id)",
);
const addThumbnail = sqlite.prepare(`
  INSERT INTO image_cache (remote_url, local_path, status) VALUES ('https://shop.example/' || @id, '/cache/' || @id, 'cached')`);

db.transaction(() => {
  for (let index = 0; index < SLIDES; index += legacyRows.length) {
    for (const [kind, { row, mediaType }] of legacyRows.slice(0, SLIDES - index).entries()) {
      const file = { id: `file ${index + kind}`, mediaType };
      if (row.file_id) for (const statement of [addFile, addItem, addThumbnail]) statement.run(file);
      const layers = lift({ ...row, file_id: row.file_id && file.id }, row.group_config, mediaType);
      repository.addSlide({ playlistId, layers });
    }
  }
});

const bare = sqlite.prepare<[string], { layers: string }>(
  'SELECT * FROM playlist_slides WHERE playlist_id = ? ORDER BY position',
);

compare(
  'playlist-read',
  () => repository.getSlidesWithFiles(playlistId),
  () => bare.all(playlistId).map((row) => ({ ...row, layers: JSON.parse(row.layers) })),
);
