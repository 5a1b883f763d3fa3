import type { PlaybackFault } from '../../files/playback-fault';
import type { AccessType } from '../../playback/prepared-slide';
import { LEGACY_COLUMN_DEFAULTS, type LegacyCells } from '../../slides/legacy/columns';
import { type ImageFit, resolveImageFit } from '../../slides/look/appearance';
import type { ServiceRole } from '../../slides/service-role';
import { choiceOf } from '../../values/choice';
import { bool, isObject, num, textOrNull } from '../../values/json';
import type {
  LegacySlideRow,
  LegacySlideWithTransition,
  LegacyTransitionRow,
  SlideAvailability,
  SongSlideView,
} from '../playlist-rows';

/** A slide as the editor's views read it: every column is there, whatever the row left out. An empty text is none. */
export interface SlideRow extends SlideContentColumns {
  readonly id: string;
  readonly playlist_id: string;
  /** Counts every row of the playlist, slideshow children included. */
  readonly position: number;
  /** The slideshow that the slide belongs to. */
  readonly group_id: string | null;
  readonly service_role: ServiceRole | null;
  readonly custom_title: string | null;
  readonly presenter_notes: string | null;
  readonly availability_status: SlideAvailability | null;

  // Its file
  readonly media_type: string | null;
  readonly product_id: string | null;
  readonly store_title: string | null;
  readonly product_title: string | null;
  readonly variant_title: string | null;
  readonly file_title: string | null;
  readonly extension: string | null;
  readonly resolution: string | null;
  readonly file_size: number | null;
  /** The media's own length, once probed. */
  readonly duration_seconds: number | null;
  readonly file_status: string | null;
  /** Per cent. */
  readonly file_progress: number | null;
  readonly access_type: AccessType | null;
  readonly stock_key: string | null;
  readonly local_path: string | null;
  readonly content_hash: string | null;
  readonly preview_local_path: string | null;
  readonly preview_endpoint: string | null;
  readonly preview_image_path: string | null;
  readonly playback_fault: PlaybackFault | null;
  readonly thumbnail_url: string | null;
  readonly thumbnail_path: string | null;

  // What the main process says of it
  readonly catalogue_song: boolean;
  readonly user_media: boolean;
  readonly vocal_gated: boolean;
  readonly stock: boolean;
  /** On a slideshow: the key of its bed. */
  readonly bed_key: string | null;
  readonly song: SongSlideView | null;
  readonly video_song_notice: 'updating' | 'older-format' | null;
  /** The slide becomes its song once that is downloaded. */
  readonly awaits_song: boolean;
  /** The connector by which it is left. */
  readonly transition: LegacyTransitionRow | null;
}

/** What the slide's document says in the older columns; flags are 0 and 1, levels 0 to 1, times seconds. */
export interface SlideContentColumns {
  readonly slide_type: 'media' | 'background' | 'group' | 'song';
  readonly file_id: string | null;
  readonly image_fit: ImageFit;
  readonly background_color: string | null;
  readonly loop_crossfade_seconds: number;
  /** A slideshow's settings, as text. */
  readonly group_config: string | null;
  readonly volume: number;
  readonly playback_rate: number;
  /** Semitones. */
  readonly key_offset: number;
  readonly music_key: string | null;
  readonly split_track_enabled: number;
  readonly split_track_left_volume: number;
  readonly split_track_right_volume: number;
  /** What is seen behind a sound, or the kind of a bed, which no card draws. */
  readonly audio_background_type: string | null;
  /** A file, or the colour itself. */
  readonly audio_background_id: string | null;
  readonly audio_background_image_fit: ImageFit;
  readonly text_content: string | null;
  readonly text_font_size: number | null;
  readonly text_font_color: string | null;
  readonly text_font_family: string | null;
  readonly text_alignment: string | null;
  readonly text_vertical_alignment: string | null;
  readonly start_time_seconds: number;
  readonly end_time_seconds: number | null;
  /** How long a still shows, or the cap on a loop. */
  readonly frame_duration_seconds: number | null;
  readonly hold_until_advanced: number;
  readonly loop_media: number;
}

export const normaliseSlide = (slide: LegacySlideWithTransition): SlideRow => ({
  id: slide.id,
  playlist_id: slide.playlist_id,
  position: slide.position,
  group_id: textOrNull(slide.group_id),
  service_role: slide.service_role ?? null,
  custom_title: textOrNull(slide.custom_title),
  presenter_notes: textOrNull(slide.presenter_notes),
  availability_status: slide.availability_status ?? null,
  media_type: textOrNull(slide.media_type),
  product_id: textOrNull(slide.product_id),
  store_title: textOrNull(slide.store_title),
  product_title: textOrNull(slide.product_title),
  variant_title: textOrNull(slide.variant_title),
  file_title: textOrNull(slide.file_title),
  extension: textOrNull(slide.extension),
  resolution: textOrNull(slide.resolution),
  file_size: num(slide.file_size),
  duration_seconds: num(slide.duration_seconds),
  file_status: textOrNull(slide.file_status),
  file_progress: num(slide.file_progress),
  access_type: slide.access_type ?? null,
  stock_key: textOrNull(slide.stock_key),
  local_path: textOrNull(slide.local_path),
  content_hash: textOrNull(slide.content_hash),
  preview_local_path: textOrNull(slide.preview_local_path),
  preview_endpoint: textOrNull(slide.preview_endpoint),
  preview_image_path: textOrNull(slide.preview_image_path),
  playback_fault: slide.playback_fault ?? null,
  thumbnail_url: textOrNull(slide.thumbnail_url),
  thumbnail_path: textOrNull(slide.thumbnail_path),
  catalogue_song: slide.catalogue_song === true,
  user_media: slide.user_media === true,
  vocal_gated: slide.vocal_gated === true,
  stock: slide.stock === true,
  bed_key: textOrNull(slide.bed_key),
  song: slide.song ?? null,
  video_song_notice: slide.video_song_notice ?? null,
  awaits_song: slide.awaits_song === true,
  transition: slide.transition ?? null,
  // Last: with so many members after it, each row would take a hundred times as long to make.
  ...contentOf(slide),
});

/** The row after a write of these columns; the very same row when they change nothing. One left out stays as it is. */
export function withColumns(row: SlideRow, columns: Readonly<Record<string, unknown>>): SlideRow {
  const given = Object.fromEntries(Object.entries(columns).filter(([, value]) => value !== undefined));
  const { custom_title = row.custom_title, presenter_notes = row.presenter_notes } = given;
  const changed: SlideRow = {
    ...row,
    ...contentOf({ ...row, ...given }),
    custom_title: textOrNull(custom_title),
    presenter_notes: textOrNull(presenter_notes),
  };
  return sameRow(row, changed) ? row : changed;
}

/** Rows as read anew, each the very record that stood there before when nothing in it has changed. */
export function keepSameRows(before: readonly SlideRow[], rows: readonly SlideRow[]): readonly SlideRow[] {
  const known = new Map(before.map((row) => [row.id, row]));
  return rows.map((row) => {
    const old = known.get(row.id);
    return old && sameRow(old, row) ? old : row;
  });
}

const readSlideType = choiceOf(['media', 'background', 'group', 'song'], 'media');

function contentOf(cells: LegacyCells | LegacySlideRow): SlideContentColumns {
  const numberOf = (column: keyof typeof LEGACY_COLUMN_DEFAULTS) =>
    num(cells[column]) ?? num(LEGACY_COLUMN_DEFAULTS[column]) ?? 0;
  return {
    slide_type: readSlideType(cells.slide_type),
    file_id: textOrNull(cells.file_id),
    image_fit: resolveImageFit(cells.image_fit),
    background_color: textOrNull(cells.background_color),
    loop_crossfade_seconds: numberOf('loop_crossfade_seconds'),
    group_config: textOrNull(cells.group_config),
    volume: numberOf('volume'),
    playback_rate: numberOf('playback_rate'),
    key_offset: numberOf('key_offset'),
    music_key: textOrNull(cells.music_key),
    split_track_enabled: Number(bool(cells.split_track_enabled)),
    split_track_left_volume: numberOf('split_track_left_volume'),
    split_track_right_volume: numberOf('split_track_right_volume'),
    audio_background_type: textOrNull(cells.audio_background_type),
    audio_background_id: textOrNull(cells.audio_background_id),
    audio_background_image_fit: resolveImageFit(cells.audio_background_image_fit, 'cover'),
    text_content: textOrNull(cells.text_content),
    text_font_size: num(cells.text_font_size),
    text_font_color: textOrNull(cells.text_font_color),
    text_font_family: textOrNull(cells.text_font_family),
    text_alignment: textOrNull(cells.text_alignment),
    text_vertical_alignment: textOrNull(cells.text_vertical_alignment),
    start_time_seconds: numberOf('start_time_seconds'),
    end_time_seconds: num(cells.end_time_seconds),
    frame_duration_seconds: num(cells.frame_duration_seconds),
    hold_until_advanced: Number(bool(cells.hold_until_advanced)),
    loop_media: Number(bool(cells.loop_media)),
  };
}

function sameRow(a: SlideRow, b: SlideRow): boolean {
  const others = new Map<string, unknown>(Object.entries(b));
  return Object.entries(a).every(([column, value]) => {
    const other = others.get(column);
    // A song and a connector are records, built in one order.
    return value === other || (isObject(value) && isObject(other) && JSON.stringify(value) === JSON.stringify(other));
  });
}
