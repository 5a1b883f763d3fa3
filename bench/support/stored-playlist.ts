/*
 * Fills a test database with one playlist whose slides go round the fixture's usual rows, lifted
 * into layers, until there are enough of them. Where a row names a file, the file, its store item
 * and its cached thumbnail are inserted before the slide that uses them. One counter, shared by
 * the loop and the content maker, keeps the file ids apart and ends the loop.
 */
import { createPlaylistRepository } from '../../src/main/db/playlists/playlist-repository';
import { usualRows } from '../../src/main/db/testing/previous-release';
import { createTestDatabase } from '../../src/main/db/testing/test-database';
import { lift } from '../../src/shared/slides/legacy/lift';

const CHILDREN = 4;

/** A playlist of so many slides of every kind, slideshows with theirs, whose files are all on this computer. */
export function storedPlaylist(slideCount: number) {
  const { sqlite, ports } = createTestDatabase();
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

  let added = 0;
  function contentOf({ row, mediaType }: Pick<(typeof usualRows)[number], 'row' | 'mediaType'>) {
    const file = { id: `file ${added}`, mediaType };
    if (row.file_id) for (const statement of [addFile, addItem, addThumbnail]) statement.run(file);
    // Counts slides and not files, so a row without a file leaves a gap in the ids.
    added += 1;
    return { layers: lift({ ...row, file_id: row.file_id && file.id }, row.group_config, mediaType) };
  }

  repository.addSlides(playlistId, (add) => {
    const [picture] = usualRows;
    while (added < slideCount) {
      for (const kind of usualRows) {
        const { id } = add(contentOf(kind));
        const children = kind.row.slide_type === 'group' ? CHILDREN : 0;
        // Children count as slides too, and the limit is looked at only after them: a slideshow
        // added as slide 1000 of 1000 still gets its four, which makes 1004.
        for (let child = 0; picture && child < children; child += 1) add({ ...contentOf(picture), groupId: id });
        if (added >= slideCount) break;
      }
    }
  });
  return { sqlite, ports, repository, playlistId };
}
