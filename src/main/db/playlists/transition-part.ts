/*
 * Stores the connectors between slides, at most one for each slide that is left. Setting one first
 * looks for the slide's stored connector, then either changes the given fields or inserts a full
 * row with defaults.
 */
import type { RepositoryPorts } from '../repository-ports';
import { playlistTransitions, type TransitionRow } from '../schema';
import { assignments, cellsOf, insertInto, type RowOf, rowColumns, without } from '../table';

/**
 * The columns that say which connector this is can't be changed, so a whole row of another
 * connector may be passed as fields without its ids being taken over.
 */
const changeable = without(playlistTransitions, ['id', 'server_id', 'playlist_id', 'from_slide_id']);

export interface TransitionPart {
  /** Sets the connector by which a slide is left; a field left out stays as it is. Answers the connector as stored. */
  setTransition(
    transition: Pick<TransitionRow, 'playlistId' | 'fromSlideId'> & Partial<RowOf<typeof changeable>>,
  ): TransitionRow;
  getTransitionsByPlaylist(playlistId: string): TransitionRow[];
}

export function createTransitionPart({ db, ids }: RepositoryPorts): TransitionPart {
  const select = `SELECT ${rowColumns(playlistTransitions)} FROM playlist_transitions`;

  return {
    setTransition({ playlistId, fromSlideId, ...fields }) {
      // The slide alone finds the connector; the given `playlistId` is used only for a new row.
      const stored = db.statement<[string], TransitionRow>(`${select} WHERE from_slide_id = ?`).get(fromSlideId);
      if (stored) {
        const cells = cellsOf(changeable, fields);
        const changes = assignments(playlistTransitions, cells);
        // With nothing to set, the UPDATE would have an empty SET clause, which SQLite refuses.
        if (changes === '') return stored;
        const row = { ...stored, ...cells };
        db.statement<[TransitionRow]>(`UPDATE playlist_transitions SET ${changes} WHERE id = @id`).run(row);
        return row;
      }
      // The defaults step in only for null or undefined, so an overlap of 0 stays 0.
      const row: TransitionRow = {
        id: ids.generateLocalId(),
        serverId: null,
        playlistId,
        fromSlideId,
        type: fields.type ?? 'cut',
        overlapDurationSeconds: fields.overlapDurationSeconds ?? 2,
        fadeOutDurationSeconds: fields.fadeOutDurationSeconds ?? null,
        fadeInDurationSeconds: fields.fadeInDurationSeconds ?? null,
        fadeOutStartSeconds: fields.fadeOutStartSeconds ?? null,
        autoPadConfig: fields.autoPadConfig ?? null,
        presenterNotes: fields.presenterNotes ?? null,
      };
      db.statement<[TransitionRow]>(insertInto(playlistTransitions, row)).run(row);
      return row;
    },
    getTransitionsByPlaylist: (playlistId) =>
      db.statement<[string], TransitionRow>(`${select} WHERE playlist_id = ?`).all(playlistId),
  };
}
