import type { RepositoryPorts } from '../repository-ports';

/** What a playlist's own row tells of its slides. */
export interface PlaylistStamps {
  /** The operator has changed it now. */
  touch(playlistId: string): void;
  /** Counts its slides anew, a slideshow as one, and touches it. */
  recount(playlistId: string): void;
}

export function createPlaylistStamps({ db, clock }: Pick<RepositoryPorts, 'db' | 'clock'>): PlaylistStamps {
  return {
    touch(playlistId) {
      db.statement<[number, string]>('UPDATE playlists SET updated_at = ? WHERE id = ?').run(clock(), playlistId);
    },
    recount(playlistId) {
      db.statement<[number, string]>(
        `UPDATE playlists SET updated_at = ?,
            slide_count = (SELECT count(*) FROM playlist_slides
              WHERE playlist_id = playlists.id AND ifnull(group_id, '') = '')
          WHERE id = ?`,
      ).run(clock(), playlistId);
    },
  };
}
