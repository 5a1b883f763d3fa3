import type { RepositoryPorts } from '../repository-ports';
import { playlistTransitions, type TransitionRow } from '../schema';
import { assignments, insertInto, rowColumns } from '../table';

type TransitionFields = Omit<TransitionRow, 'id' | 'serverId' | 'playlistId' | 'fromSlideId'>;

export interface TransitionPart {
  /** Sets the connector by which a slide is left; a field left out stays as it is. Answers the connector as stored. */
  setTransition(
    transition: Pick<TransitionRow, 'playlistId' | 'fromSlideId'> & Partial<TransitionFields>,
  ): TransitionRow;
  getTransitionsByPlaylist(playlistId: string): TransitionRow[];
}

export function createTransitionPart({ db, ids }: RepositoryPorts): TransitionPart {
  const select = `SELECT ${rowColumns(playlistTransitions)} FROM playlist_transitions`;

  return {
    setTransition({ playlistId, fromSlideId, ...fields }) {
      const stored = db.statement<[string], TransitionRow>(`${select} WHERE from_slide_id = ?`).get(fromSlideId);
      if (stored) {
        const changes = assignments(playlistTransitions, fields);
        if (changes === '') return stored;
        const row = { ...stored, ...fields };
        db.statement<[TransitionRow]>(`UPDATE playlist_transitions SET ${changes} WHERE id = @id`).run(row);
        return row;
      }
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
