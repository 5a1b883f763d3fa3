import { isSlideshow, type SlideDocument, TEXT_KEYS } from '../../../shared/slides/document';
import type { LegacyCells } from '../../../shared/slides/legacy/columns';
import { playsAudioFile, project } from '../../../shared/slides/legacy/project';
import { holdsSong } from '../../../shared/songs/slide/holds-song';
import { bool, isObject, nonEmptyString, parseJson, recordOf, stringOrNull } from '../../../shared/values/json';
import type { SlideMeta } from '../../db/slides/edit-slides';
import { editedDocument, isAuthored } from './edited-document';

/** What a save of a slide's settings writes. */
export interface SlideSavePlan {
  /** The slide's document then; null when it stays as it is. */
  readonly layers: SlideDocument | null;
  /** What the slide's row says beside it. */
  readonly meta: SlideMeta;
  /** A picture's fit that was left out, since the slide has another or no picture. */
  readonly fitCollision: FitColumn | null;
  /** Settings of a slideshow were left out, since the slide is none. */
  readonly groupConfigIgnored: boolean;
}

const META_SAVE_COLUMNS = ['presenter_notes', 'custom_title'] as const;

const FIT_COLUMNS = ['image_fit', 'audio_background_image_fit'] as const;
type FitColumn = (typeof FIT_COLUMNS)[number];

const CHANNEL_LEVEL_COLUMNS = ['split_track_left_volume', 'split_track_right_volume'] as const;

/** A slide's media and its key aren't settings: they have operations of their own. */
const ACCEPTED_SAVE_COLUMNS: readonly string[] = [
  'volume',
  'start_time_seconds',
  'end_time_seconds',
  'frame_duration_seconds',
  'hold_until_advanced',
  'key_offset',
  'playback_rate',
  ...FIT_COLUMNS,
  'loop_media',
  'loop_crossfade_seconds',
  'split_track_enabled',
  ...CHANNEL_LEVEL_COLUMNS,
  'audio_background_type',
  'audio_background_id',
  ...TEXT_KEYS,
  'background_color',
  'group_config',
  ...META_SAVE_COLUMNS,
];

/**
 * Plans the save of some of a slide's settings, by column. One that doesn't apply to the slide is left out and told, so
 * that the operator's other changes are kept; one that no slide takes here, or that would be lost, fails the save.
 */
export function buildSlidePatch(current: SlideDocument, patch: Readonly<Record<string, unknown>>): SlideSavePlan {
  const refused = Object.keys(patch).find((column) => !ACCEPTED_SAVE_COLUMNS.includes(column));
  if (refused !== undefined) throw new Error(`pl:update-slide: ${refused} is not writable through this route`);
  const meta = metaOf(patch);
  // A song's own settings are changed as a song's.
  if (holdsSong(current)) return { layers: null, meta, fitCollision: null, groupConfigIgnored: false };

  const fitColumn = fitColumnFor(current);
  const fitCollision = FIT_COLUMNS.find((column) => column in patch && column !== fitColumn) ?? null;
  const groupConfigIgnored = saysSomething(patch.group_config) && !isSlideshow(current);
  const left: readonly string[] = [
    ...META_SAVE_COLUMNS,
    ...FIT_COLUMNS.filter((column) => column !== fitColumn),
    ...(groupConfigIgnored ? ['group_config'] : []),
  ];
  const changes = Object.fromEntries(Object.entries(patch).filter(([column]) => !left.includes(column)));
  const authoredTiming = 'frame_duration_seconds' in patch || isAuthored(current);
  const layers = editedDocument(current, withSplit(project(current), changes), { authoredTiming });
  return { layers, meta, fitCollision, groupConfigIgnored };
}

/** The column of the fit that a slide's picture has: another one behind an audio file; null without a picture. */
function fitColumnFor(doc: SlideDocument): FitColumn | null {
  const { kind } = recordOf(doc.visual);
  if (kind !== 'image' && kind !== 'video') return null;
  return playsAudioFile(doc) ? 'audio_background_image_fit' : 'image_fit';
}

function metaOf(patch: Readonly<Record<string, unknown>>): SlideMeta {
  return {
    ...('custom_title' in patch && { customTitle: stringOrNull(patch.custom_title) }),
    ...('presenter_notes' in patch && { presenterNotes: stringOrNull(patch.presenter_notes) }),
  };
}

function saysSomething(config: unknown): boolean {
  return isObject(config) || (nonEmptyString(config) && (parseJson(config) ?? null) !== null);
}

/** The levels of the two channels count only while the track is split: one that would be lost fails the save. */
function withSplit(stored: LegacyCells, changes: Partial<LegacyCells>): Partial<LegacyCells> {
  if (bool({ ...stored, ...changes }.split_track_enabled)) return changes;
  // The previous release could leave them empty.
  const hasStoredLevel = CHANNEL_LEVEL_COLUMNS.some((column) => (stored[column] ?? 1) !== 1);
  // Stored without its flag by an earlier version, the level gets it now.
  if (!('split_track_enabled' in changes) && hasStoredLevel) return { ...changes, split_track_enabled: 1 };
  const lost = CHANNEL_LEVEL_COLUMNS.find((column) => {
    const level = changes[column] ?? null;
    return level !== null && level !== 1 && level !== stored[column];
  });
  if (lost) throw new Error(`pl:update-slide: ${lost} cannot be set while split_track_enabled is off`);
  return changes;
}
