import { listedAsOpen } from '../../facts/listed-playlist';
import { playlistTotal } from '../../facts/playlist-length';
import type { StoreContext } from '../context';

/** The open playlist stands in the list as its slides are now, and its stored length is what plays. */
export function createListedLength({ api, data: { getState, setState }, rows }: StoreContext): () => void {
  return () => {
    const { playlist, slides, playlists } = getState();
    if (!playlist) return;
    const { seconds } = playlistTotal(slides);
    if (seconds !== playlist.total_duration_seconds) {
      const data = { total_duration_seconds: seconds };
      rows.patchPlaylist(data);
      // What fails is tried at the next change.
      api.playlists.update({ id: playlist.id, data }).catch(() => undefined);
    }
    if (!playlists) return;
    setState({ playlists: playlists.map((row) => (row.id === playlist.id ? listedAsOpen(row, slides) : row)) });
  };
}
