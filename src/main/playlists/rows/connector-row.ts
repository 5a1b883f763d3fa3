/*
 * Turns stored connectors into the rows that windows read, and joins them to the slides they
 * leave. The type goes through connectorTypeOf, so a stored value that isn't known is shown as a
 * known one while the store keeps it.
 */
import type {
  LegacySlideRow,
  LegacySlideWithTransition,
  LegacyTransitionRow,
} from '../../../shared/playlists/playlist-rows';
import { connectorTypeOf } from '../../../shared/playlists/stored-choices';
import type { TransitionRow } from '../../db/schema';

export function projectTransition(transition: TransitionRow): LegacyTransitionRow {
  return {
    id: transition.id,
    server_id: transition.serverId,
    playlist_id: transition.playlistId,
    from_slide_id: transition.fromSlideId,
    type: connectorTypeOf(transition.type),
    overlap_duration_seconds: transition.overlapDurationSeconds,
    fade_out_duration_seconds: transition.fadeOutDurationSeconds,
    fade_in_duration_seconds: transition.fadeInDurationSeconds,
    fade_out_start_seconds: transition.fadeOutStartSeconds,
    auto_pad_config: transition.autoPadConfig,
    presenter_notes: transition.presenterNotes,
  };
}

/**
 * A playlist's slides, each with the connector that leaves it. The last has none to show, although a delete can have
 * left one stored: nothing follows it.
 */
export function attachTransitions(
  rows: readonly LegacySlideRow[],
  transitions: readonly TransitionRow[],
): LegacySlideWithTransition[] {
  // Keyed by the slide it leaves; of two for one slide, the later in the list would win.
  const leaving = new Map(transitions.map((transition) => [transition.fromSlideId, transition]));
  return rows.map((row, index) => {
    // Of three rows, those at 0 and 1 are looked up and the one at 2 gets null.
    const transition = index < rows.length - 1 ? leaving.get(row.id) : undefined;
    return { ...row, transition: transition ? projectTransition(transition) : null };
  });
}
