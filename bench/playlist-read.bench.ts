import { compare } from './compare';
import { storedPlaylist } from './support/stored-playlist';

// A playlist with every kind of slide, as the editor and a service open it: with the files, the items' pictures and the
// names that are shown. Against its bare rows from one statement, their documents parsed.
const { sqlite, repository, playlistId } = storedPlaylist(1000);

const bare = sqlite.prepare<[string], { layers: string }>(
  'SELECT * FROM playlist_slides WHERE playlist_id = ? ORDER BY position',
);

compare(
  'playlist-read',
  () => repository.getSlidesWithFiles(playlistId),
  () => bare.all(playlistId).map((row) => ({ ...row, layers: JSON.parse(row.layers) })),
);
