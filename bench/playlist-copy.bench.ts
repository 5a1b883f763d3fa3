import { compare } from './compare';
import { storedPlaylist } from './support/stored-playlist';

// A whole playlist copied slide by slide, and deleted again, against its bare rows copied by one statement: both grow with
// the number of slides, so the ratio shows a write that goes through the playlist for each of them.
const { sqlite, repository, playlistId } = storedPlaylist(500);

const copyRows = sqlite.prepare(`
  INSERT INTO playlist_slides (id, playlist_id, position, group_id, created_at, layers, timing_resolved_seconds, primary_file_id)
  SELECT 'copy ' || id, ?, position, 'copy ' || group_id, created_at, layers, timing_resolved_seconds, primary_file_id
  FROM playlist_slides WHERE playlist_id = ?`);

compare(
  'playlist-copy',
  () => {
    const copyId = repository.create({ title: 'Copy' }).id;
    const copies = new Map<string | null, string>();
    repository.addSlides(copyId, (add) => {
      for (const slide of repository.getSlides(playlistId)) {
        copies.set(slide.id, add({ ...slide, groupId: copies.get(slide.groupId) ?? null }).id);
      }
    });
    repository.delete(copyId);
  },
  () => {
    const copyId = repository.create({ title: 'Copy' }).id;
    copyRows.run(copyId, playlistId);
    repository.delete(copyId);
  },
);
