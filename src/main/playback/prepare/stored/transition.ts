/*
 * Copies a stored connector into the record for playback, renaming the durations without
 * converting them.
 */
import type { PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { connectorTypeOf } from '../../../../shared/playlists/stored-choices';

/** The connector by which a stored slide is left. */
export interface StoredTransition {
  readonly fromSlideId: string;
  readonly type: string | null;
  readonly overlapDurationSeconds: number | null;
  readonly fadeOutDurationSeconds: number | null;
  readonly fadeInDurationSeconds: number | null;
  readonly autoPadConfig: string | null;
  readonly presenterNotes: string | null;
}

/**
 * Only the type is interpreted. A null duration stays null and autoPadConfig stays an unparsed
 * string, so readers of the record have to deal with both.
 */
export function prepareTransition(row: StoredTransition): PreparedTransition {
  return {
    type: connectorTypeOf(row.type),
    overlapDuration: row.overlapDurationSeconds,
    fadeOutDuration: row.fadeOutDurationSeconds,
    fadeInDuration: row.fadeInDurationSeconds,
    autoPadConfig: row.autoPadConfig,
    presenterNotes: row.presenterNotes,
  };
}
