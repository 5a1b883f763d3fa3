import type { Columns } from '../../../shared/ipc/playlists';
import type { TransitionFacts } from '../../../shared/playlists/editor/connectors/transition-facts';
import type { LegacySlideWithTransition, LegacyTransitionRow } from '../../../shared/playlists/playlist-rows';
import { CONNECTOR_TYPES } from '../../../shared/playlists/stored-choices';
import { choiceOf } from '../../../shared/values/choice';
import { numberOrNull, stringOrNull } from '../../../shared/values/json';
import type { TransitionRow } from '../../db/schema';
import { nextTopLevelSlide, type TransitionFactsProvider, transitionFactsFor } from '../facts/transition-facts';
import type { PlaylistsGround, SlideKeys } from '../ports';
import type { ReportSlidesChanged } from '../reports/slide-changes';
import { projectTransition } from '../rows/connector-row';
import type { PlaylistRows } from '../rows/playlist-rows';
import { type ColumnReaders, readColumns } from '../rows/read-columns';
import { existingSlide } from '../slides/existing-slide';

/** The connectors by which slides are left. */
export interface Connectors {
  /** Changes what the columns name; a slide that had none gets a cut with that. */
  setTransition(slideId: string, data: Columns): LegacyTransitionRow;
  /** What is known of the connector that leaves a slide, once the keys on both sides of it have been looked up. */
  getTransitionFacts(slideId: string): Promise<TransitionFacts | null>;
}

export interface ConnectorPorts extends Pick<PlaylistsGround, 'playlists'> {
  readonly rows: Pick<PlaylistRows, 'rowsWithTransitions'>;
  readonly keys: SlideKeys;
  readonly transitionFacts: readonly TransitionFactsProvider[];
  readonly reportSlidesChanged: ReportSlidesChanged;
}

export function createConnectors(ports: ConnectorPorts): Connectors {
  const { playlists, rows, keys, transitionFacts, reportSlidesChanged } = ports;

  const underWay = new Map<string, Promise<readonly LegacySlideWithTransition[]>>();

  /** Whoever opens a playlist asks for each of its pads at once: one look at its slides, keys and all, serves them. */
  function slidesWithKeys(playlistId: string): Promise<readonly LegacySlideWithTransition[]> {
    const shared = underWay.get(playlistId);
    if (shared) return shared;
    const looking = keys
      .ensureKeysForPlaylist(playlistId)
      .finally(() => underWay.delete(playlistId))
      .then(() => rows.rowsWithTransitions(playlistId));
    underWay.set(playlistId, looking);
    return looking;
  }

  /** A look-up that fails leaves the panel without the key, not without its facts. */
  async function keyOf(slideId: string | undefined): Promise<string | null> {
    if (slideId === undefined) return null;
    const answer = await keys.ensureSlideKey(slideId).catch(() => null);
    return answer?.kind === 'key' ? answer.key : null;
  }

  return {
    setTransition(slideId, data) {
      const { playlistId } = existingSlide(playlists, slideId);
      const stored = playlists.setTransition({ ...readColumns(data, WRITABLE), playlistId, fromSlideId: slideId });
      reportSlidesChanged({ kind: 'connector-set', playlistId, type: stored.type });
      return projectTransition(stored);
    },
    async getTransitionFacts(slideId) {
      const slide = playlists.getSlide(slideId);
      if (!slide) return null;
      const slides = await slidesWithKeys(slide.playlistId);
      const neighbour = nextTopLevelSlide(slides, slideId);
      const [outgoingKey, incomingKey] = await Promise.all([keyOf(slideId), keyOf(neighbour?.id)]);
      return transitionFactsFor(slides, slideId, transitionFacts, { outgoingKey, incomingKey });
    },
  };
}

const typeOf = choiceOf(CONNECTOR_TYPES, null);

function readType(value: unknown): TransitionRow['type'] {
  const type = typeOf(value);
  if (!type) throw new Error('A connector is a cut, a crossfade, a pause or an automatic pad');
  return type;
}

const WRITABLE: ColumnReaders<Omit<TransitionRow, 'id' | 'serverId' | 'playlistId' | 'fromSlideId'>> = {
  type: ['type', readType],
  overlapDurationSeconds: ['overlap_duration_seconds', numberOrNull],
  fadeOutDurationSeconds: ['fade_out_duration_seconds', numberOrNull],
  fadeInDurationSeconds: ['fade_in_duration_seconds', numberOrNull],
  fadeOutStartSeconds: ['fade_out_start_seconds', numberOrNull],
  autoPadConfig: ['auto_pad_config', stringOrNull],
  presenterNotes: ['presenter_notes', stringOrNull],
};
