/*
 * Builds what the account is sent of a playlist from its stored rows. Slides and connectors are
 * serialized first, then the version requirement is computed from that result, and last the hashes
 * of the operator's own files are collected from the finished data. Each step reads the output of
 * the one before, so the order can't change.
 */
import { awaitedReference } from '../../../shared/slides/awaited-files';
import { isSlideshow } from '../../../shared/slides/document';
import type { JsonRecord } from '../../../shared/values/json';
import { computeMinAppVersion } from '../../../shared/version/feature-versions';
import type { PlaylistRow, TransitionRow } from '../../db/schema';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { FileLookup } from '../references/file-references';
import { collectUserFileHashes } from '../references/own-file-references';
import { serializeTransition } from './transitions';
import { serializeSlide } from './write-slide';

/** What the account is sent of a playlist, in the service's own names. */
export interface PlaylistPayload {
  readonly name: string;
  readonly data: PlaylistData;
  readonly user_file_hashes: readonly string[];
}

/**
 * The keys are the service's names and go out as they stand.
 */
export type PlaylistData = {
  readonly final_action: string;
  readonly total_duration_seconds: number;
  readonly slides: readonly JsonRecord[];
  readonly transitions: readonly JsonRecord[];
  readonly min_app_version: JsonRecord;
};

export interface PlaylistToWrite {
  readonly playlist: Pick<PlaylistRow, 'title' | 'finalAction' | 'totalDurationSeconds'>;
  /** By position. */
  readonly slides: readonly SlideRecord[];
  readonly transitions: readonly TransitionRow[];
}

export function writePlaylist({ playlist, slides, transitions }: PlaylistToWrite, lookup: FileLookup): PlaylistPayload {
  // Keyed by the slide that a connector leaves; of two that leave the same slide, the later one in
  // the list counts.
  const leaving = new Map(transitions.map((transition) => [transition.fromSlideId, transition]));
  const written = {
    final_action: playlist.finalAction ?? 'pause',
    total_duration_seconds: playlist.totalDurationSeconds ?? 0,
    slides: slides.map((slide) =>
      serializeSlide({ ...slide, groupIdToken: isSlideshow(slide.layers) ? slide.id : slide.groupId }, lookup),
    ),
    transitions: slides.flatMap(({ id, position, layers }) => {
      // Connectors follow the order of the slides and take their positions. A slide without one
      // adds nothing, and a connector whose slide isn't in the list is left out.
      const transition = leaving.get(id);
      const backdrop = awaitedReference(layers, 'auto_pad_background');
      return transition ? [serializeTransition(position, transition, lookup, backdrop)] : [];
    }),
  };
  const data = { ...written, min_app_version: { ...computeMinAppVersion(written) } };
  return { name: playlist.title, data, user_file_hashes: collectUserFileHashes(data) };
}
