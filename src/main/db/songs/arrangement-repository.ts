import { MOTION_BACKGROUND_NAME } from '../../../shared/songs/arrangement/arrangement-name';
import { ArrangementError, type SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import type { ArrangementContent } from '../../../shared/songs/slide/song-slot';
import { changedMembers } from '../../../shared/values/changed-members';
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { type ArrangementRow, arrangements } from '../schema';
import { assignments, insertInto, rowColumns } from '../table';
import { contentCells, readContent } from './arrangement-content';

export interface NewArrangement {
  readonly songId: string;
  readonly fileId: string | null;
  readonly name: string;
  readonly content: ArrangementContent;
  /** The arrangement that it is saved from; one that has gone counts as none. */
  readonly basedOn?: string | null;
}

/**
 * The saved arrangements of the songs on this computer. One that this version can't read is left out everywhere and
 * kept as it is, for a later version. Writes refuse with an `ArrangementError`, and answer the arrangement as stored.
 */
export interface ArrangementRepository {
  /** The one used last comes first, then those never used, the oldest first. */
  forSong(songId: string): SavedArrangement[];
  /** The first of them. */
  defaultFor(songId: string): SavedArrangement | null;
  get(id: string): SavedArrangement | null;
  /** Whether any of them was named, saved or copied by the operator: the others come back with their song's download. */
  hasOwn(): boolean;
  /** The song's default, which this becomes when it has none. */
  ensureFirst(first: NewArrangement): SavedArrangement;
  create(arrangement: NewArrangement): SavedArrangement;
  rename(id: string, name: string): SavedArrangement;
  /** Saves it as its next revision. */
  update(id: string, content: ArrangementContent): SavedArrangement;
  /** Refuses to leave the song without an arrangement. */
  delete(id: string): void;
  /** For a song that leaves the computer. Answers how many there were. */
  deleteForSong(songId: string): number;
  markUsed(id: string): SavedArrangement;
  /** The seller has replaced a file: a song's download, or the picture behind an arrangement. Revisions stay. */
  replaceFile(oldFileId: string, newFileId: string): void;
}

export function createArrangementRepository(deps: RepositoryDeps): ArrangementRepository {
  const { db, clock, ids, log } = resolveDeps(deps);
  const loggedUnreadable = new Set<string>();

  const readRow = (row: ArrangementRow): SavedArrangement | null => {
    const { id, songId, fileId, name, revision, basedOn, createdAt, updatedAt, lastUsedAt } = row;
    const reading = readContent(row);
    if (reading.content) {
      const { content } = reading;
      return { id, songId, fileId, name, revision, basedOn, createdAt, updatedAt, lastUsedAt, content };
    }
    if (!loggedUnreadable.has(id)) {
      loggedUnreadable.add(id);
      log.warn('db.arrangement.unreadable', { arrangementId: id, songId, reason: reading.reason });
    }
    return null;
  };

  const select = `SELECT ${rowColumns(arrangements)} FROM arrangements`;
  const rowOf = (id: string) => db.statement<[string], ArrangementRow>(`${select} WHERE id = ?`).get(id);
  const forSong = (songId: string) =>
    db
      .statement<[string], ArrangementRow>(`${select} WHERE song_id = ? ORDER BY last_used_at DESC, created_at, id`)
      .all(songId)
      .flatMap((row) => readRow(row) ?? []);
  const defaultFor = (songId: string) => forSong(songId)[0] ?? null;

  const existing = (id: string): SavedArrangement => {
    const row = rowOf(id);
    if (!row) throw new ArrangementError('not-found');
    const arrangement = readRow(row);
    if (!arrangement) throw new ArrangementError('unreadable');
    return arrangement;
  };

  const write = (id: string, cells: Partial<ArrangementRow>) => {
    db.statement<[object]>(`UPDATE arrangements SET ${assignments(arrangements, cells)} WHERE id = @id`).run({
      ...cells,
      id,
    });
    return existing(id);
  };

  const create = ({ songId, fileId, name, content, basedOn = null }: NewArrangement) => {
    const now = clock();
    const row: ArrangementRow = {
      ...contentCells(content),
      id: ids.arrangementId(),
      songId,
      fileId,
      name: trimmedName(name),
      revision: 1,
      basedOn: basedOn !== null && rowOf(basedOn) ? basedOn : null,
      createdAt: now,
      updatedAt: now,
      lastUsedAt: null,
    };
    db.statement<[ArrangementRow]>(insertInto(arrangements, row)).run(row);
    return existing(row.id);
  };

  return {
    forSong,
    defaultFor,
    get(id) {
      const row = rowOf(id);
      return row && readRow(row);
    },
    hasOwn: () =>
      db
        .statement<[string], object>(
          `SELECT 1 FROM arrangements LEFT JOIN files USING (file_id)
            WHERE revision > 1 OR based_on IS NOT NULL OR name NOT IN (?, ifnull(trim(variant_title), ''))`,
        )
        .get(MOTION_BACKGROUND_NAME) !== null,
    ensureFirst: (first) => db.transaction(() => defaultFor(first.songId) ?? create(first)),
    create,
    rename: (id, name) => write(existing(id).id, { name: trimmedName(name), updatedAt: clock() }),
    update: (id, content) =>
      db.transaction(() => {
        const { revision, content: before } = existing(id);
        // A choice that only a later version knows stays until it is changed.
        const cells = changedMembers(contentCells(content), contentCells(before));
        return write(id, { ...cells, revision: revision + 1, updatedAt: clock() });
      }),
    delete: (id) =>
      db.transaction(() => {
        if (!rowOf(id)) return;
        const { songId } = existing(id);
        if (forSong(songId).length === 1) throw new ArrangementError('last-arrangement');
        db.statement<[string]>('DELETE FROM arrangements WHERE id = ?').run(id);
      }),
    deleteForSong: (songId) => db.statement<[string]>('DELETE FROM arrangements WHERE song_id = ?').run(songId),
    markUsed: (id) => write(existing(id).id, { lastUsedAt: clock() }),
    replaceFile(oldFileId, newFileId) {
      const update = (sql: string) => db.statement<[string, string]>(sql).run(newFileId, oldFileId);
      update('UPDATE arrangements SET file_id = ? WHERE file_id = ?');
      update(
        `UPDATE arrangements SET background_id = ? WHERE background_id = ? AND background_type IN ('image', 'video')`,
      );
    },
  };
}

function trimmedName(name: string): string {
  const trimmed = name.trim();
  if (trimmed === '') throw new ArrangementError('empty-name');
  return trimmed;
}
