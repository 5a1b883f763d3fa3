import { bool, nonEmptyString, ownMember, recordOf } from '../../../values/json';
import { audioOf, type SlideDocument } from '../../document';
import { LEGACY_COLUMN_DEFAULTS, type LegacyCells, type LegacyColumn, sameCell } from '../columns';
import { playsAudioFile } from '../project';
import { groupConfigResiduePaths } from './settings-carry';

/** A source row, the document lifted from it, and the cells that this document's slots give back. */
export interface Lifted {
  row: LegacyCells;
  doc: SlideDocument;
  slots: LegacyCells;
}

/** Whether a cell that the slots do not give back may ride in the document unchanged, instead of being a fault. */
export function mayRide(column: LegacyColumn, lifted: Lifted): boolean {
  const usual = LEGACY_COLUMN_DEFAULTS[column];
  // Every reader took a null cell for the column's default, so it must not stop an import.
  if (lifted.row[column] === null && usual !== undefined && sameCell(lifted.slots[column], usual)) return true;
  return conditionsOf(column).some((condition) => CARRY_CONDITIONS[condition](lifted));
}

/** Whether a slideshow keeps its row's own cell in this column: its words, fit and length lie elsewhere. */
export function ridesOnSlideshow(column: string): boolean {
  return conditionsOf(column).includes('group-row');
}

/** A slideshow and a colour play none, whatever file their row names: it was noted there when another slide's arrived. */
export function playsOwnFile({ slide_type: type }: LegacyCells): boolean {
  return type !== 'group' && type !== 'background';
}

const CARRY_CONDITIONS = {
  textless: ({ row }) => !nonEmptyString(row.text_content),
  'empty-text': ({ row }) => row.text_content === '',
  'unplayed-file': ({ row }) => row.file_id === '' || !playsOwnFile(row),
  'group-config-absent': ({ row }) => row.group_config === null || row.group_config === '',
  'group-config-paths': ({ row, slots }) => groupConfigResiduePaths(row.group_config, slots.group_config).length === 0,
  'audio-background-inexpressible': ({ row, doc }) =>
    !playsAudioFile(doc) || !(isPictureBehind(row) || row.audio_background_type === 'color'),
  'audio-background-fit-without-picture': ({ row }) => !isPictureBehind(row),
  'fileless-media': ({ row }) => row.slide_type === 'media' && !nonEmptyString(row.file_id),
  'no-primary': ({ doc }) => audioOf(doc).primary === null,
  'split-disabled': ({ row }) => !bool(row.split_track_enabled),
  'group-row': ({ row }) => row.slide_type === 'group',
  'song-row': ({ row }) => row.slide_type === 'song',
  'no-timed-file': ({ doc }) => visualKind(doc) !== 'video' && !playsAudioFile(doc),
  // A bed decides no length, so the slots hold no trim; players read it from the cells.
  'under-bed': ({ doc }) => audioOf(doc).background !== null,
  'element-length': ({ doc }) => policy(doc) === 'media' || policy(doc) === 'rotation',
  'colour-not-drawn': ({ doc }) => visualKind(doc) !== 'color' || recordOf(doc.visual).demoted === true,
  'no-own-picture': ({ doc }) => (visualKind(doc) !== 'image' && visualKind(doc) !== 'video') || playsAudioFile(doc),
  'looping-hold': ({ row, doc }) => holdsAndLoops(row) && policy(doc) === 'loop',
  'held-loop': ({ row, doc }) => holdsAndLoops(row) && policy(doc) === 'hold',
} satisfies Record<string, (lifted: Lifted) => boolean>;

type CarryCondition = keyof typeof CARRY_CONDITIONS;

const CARRY_ALLOW_LIST: Partial<Record<LegacyColumn, readonly CarryCondition[]>> = {
  text_font_size: ['textless', 'group-row'],
  text_font_color: ['textless', 'group-row'],
  text_font_family: ['textless', 'group-row'],
  text_alignment: ['textless', 'group-row'],
  text_vertical_alignment: ['textless', 'group-row'],
  group_config: ['group-config-absent', 'group-config-paths'],
  text_content: ['empty-text', 'group-row'],
  audio_background_type: ['audio-background-inexpressible'],
  audio_background_id: ['audio-background-inexpressible'],
  audio_background_image_fit: ['audio-background-inexpressible', 'audio-background-fit-without-picture'],
  slide_type: ['fileless-media', 'song-row'],
  file_id: ['unplayed-file'],
  volume: ['no-primary'],
  music_key: ['no-primary'],
  key_offset: ['no-primary'],
  split_track_enabled: ['no-primary'],
  loop_crossfade_seconds: ['no-primary'],
  split_track_left_volume: ['no-primary', 'split-disabled'],
  split_track_right_volume: ['no-primary', 'split-disabled'],
  end_time_seconds: ['no-timed-file', 'under-bed'],
  start_time_seconds: ['no-timed-file', 'under-bed'],
  frame_duration_seconds: ['element-length'],
  background_color: ['colour-not-drawn'],
  image_fit: ['group-row', 'no-own-picture'],
  hold_until_advanced: ['group-row', 'looping-hold'],
  loop_media: ['held-loop', 'group-row'],
};

function conditionsOf(column: string): readonly CarryCondition[] {
  return ownMember(CARRY_ALLOW_LIST, column) ?? [];
}

function isPictureBehind({ audio_background_type: type }: LegacyCells): boolean {
  return type === 'image' || type === 'video';
}

function visualKind({ visual }: SlideDocument): unknown {
  return recordOf(visual).kind;
}

function policy({ timing }: SlideDocument): unknown {
  return recordOf(timing).policy;
}

/** When both flags are set, one of them wins and the other rides. */
function holdsAndLoops(row: LegacyCells): boolean {
  return bool(row.hold_until_advanced) && bool(row.loop_media);
}
