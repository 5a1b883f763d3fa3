/*
 * Stores the playlists themselves: creates, reads, changes and deletes their rows, and keeps the
 * stamps by which they are sorted. A change normally sets the time of the last update, which moves
 * the playlist to the top of the list; a patch made up only of upkeep fields doesn't. Counting the
 * slides is handed to the shared playlist stamps, which work on the same database and clock.
 */
import type { RepositoryPorts } from '../repository-ports';
import { type PlaylistRow, playlists } from '../schema';
import { createPlaylistStamps } from '../slides/playlist-stamps';
import { assignments, cellsOf, insertInto, type RowOf, rowColumns, without } from '../table';

/**
 * These four are out of reach of a patch: the id is fixed, and the stamps are set by the methods
 * here.
 */
const changeable = without(playlists, ['id', 'created_at', 'updated_at', 'first_download_at']);

export type PlaylistPatch = Partial<RowOf<typeof changeable>>;

export interface PlaylistPart {
  create(playlist: { readonly title: string; readonly description?: string | null }): PlaylistRow;
  getById(playlistId: string): PlaylistRow | null;
  /** The one changed last comes first. */
  getAll(): PlaylistRow[];
  /** Answers the row as it is stored then, or null when there is none. */
  update(playlistId: string, patch: PlaylistPatch): PlaylistRow | null;
  /** Deletes its slides and connectors too. */
  delete(playlistId: string): void;
  /** The included playlists that are installed. */
  getInstalledDefaultIds(): Set<string>;
  recalculateSlideCount(playlistId: string): void;
  /** Keeps the first time that the operator did something with the playlist. */
  markFirstDownload(playlistId: string): void;
}

export function createPlaylistPart({ db, clock, ids }: RepositoryPorts): PlaylistPart {
  const columns = rowColumns(playlists);
  const getById = (playlistId: string) =>
    db.statement<[string], PlaylistRow>(`SELECT ${columns} FROM playlists WHERE id = ?`).get(playlistId);

  return {
    create({ title, description = null }) {
      // Read once, so a new playlist has the same time for its creation and its last change.
      const now = clock();
      // Every column is spelled out, because the same object is inserted and then handed back
      // without reading it again.
      const row: PlaylistRow = {
        id: ids.generateLocalId(),
        serverId: null,
        title,
        description,
        thumbnailFileId: null,
        createdAt: now,
        updatedAt: now,
        lastPlayedAt: null,
        lastValidatedAt: null,
        totalDurationSeconds: null,
        slideCount: 0,
        finalAction: 'pause',
        firstDownloadAt: null,
        defaultId: null,
      };
      db.statement<[PlaylistRow]>(insertInto(playlists, row)).run(row);
      return row;
    },
    getById,
    getAll: () => db.statement<[], PlaylistRow>(`SELECT ${columns} FROM playlists ORDER BY updated_at DESC`).all(),
    update(playlistId, patch) {
      const changes = cellsOf(changeable, patch);
      // A patch of `totalDurationSeconds` alone leaves `updated_at` as it was; together with a
      // `title` it is stamped like any other change.
      const cells = isBookkeepingOnly(patch) ? changes : { ...changes, updatedAt: clock() };
      db.statement<[object]>(`UPDATE playlists SET ${assignments(playlists, cells)} WHERE id = @playlistId`).run({
        ...cells,
        playlistId,
      });
      // Reading the row again gives the caller the new stamp as well. For an unknown id the UPDATE
      // matches nothing without failing, and this read is what tells that there is none.
      return getById(playlistId);
    },
    delete: (playlistId) => void db.statement<[string]>('DELETE FROM playlists WHERE id = ?').run(playlistId),
    // Playlists without a `default_id` are left out in SQL, so the set holds no null.
    getInstalledDefaultIds: () =>
      new Set(
        db
          .statement<[], { defaultId: string }>(
            'SELECT default_id AS defaultId FROM playlists WHERE default_id IS NOT NULL',
          )
          .all()
          .map(({ defaultId }) => defaultId),
      ),
    recalculateSlideCount: createPlaylistStamps({ db, clock }).recount,
    markFirstDownload(playlistId) {
      // The condition on null makes the first call win: later ones match no row. The clock counts
      // seconds and `Date` takes milliseconds, hence the 1000; this stamp is stored as ISO text,
      // unlike the number in `updated_at`.
      db.statement<[string, string]>(
        'UPDATE playlists SET first_download_at = ? WHERE id = ? AND first_download_at IS NULL',
      ).run(new Date(clock() * 1000).toISOString(), playlistId);
    },
  };
}

/** Opening a playlist checks it and may correct its length, which must not lift it to the top of the list. */
function isBookkeepingOnly(patch: PlaylistPatch): boolean {
  // Goes by the keys present, so a field that is passed as undefined counts as part of the patch
  // too.
  const fields = Object.keys(patch);
  // `every` is true for an empty list. Without the check of the length an empty patch would pass
  // for upkeep and leave the UPDATE with no column to set; as it is, such a patch only renews
  // `updated_at`.
  return fields.length > 0 && fields.every((field) => field === 'totalDurationSeconds' || field === 'lastValidatedAt');
}
