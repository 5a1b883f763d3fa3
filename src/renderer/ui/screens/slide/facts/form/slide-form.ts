import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import type { ImageFit } from '../../../../../../shared/slides/look/appearance';
import { sanitiseTextOverlay, type TextOverlay } from '../../../../../../shared/slides/look/text-overlay';
import { tempoPercentOf } from '../../../../../../shared/timing/key-tempo';
import { round } from '../../../../../../shared/values/rounding';
import { type TrimFields, trimFieldsOf } from './trim';

/** What stands in the panel's fields: numbers as they are typed, levels in whole per cent; the rest as its columns say. */
export interface SlideForm extends TrimFields, TextOverlay, BackdropCells {
  /** The trim's fields are open. */
  readonly trimEnabled: boolean;
  /** Of a still, and its seconds. */
  readonly autoAdvance: boolean;
  readonly frameDuration: string;
  readonly loopMedia: boolean;
  readonly loopCrossfade: string;
  /** A loop that ends after so many seconds. */
  readonly loopSetDuration: boolean;
  readonly loopDuration: string;
  readonly volume: number;
  /** The two channels carry the band and the vocals. */
  readonly splitTrack: boolean;
  readonly leftVolume: number;
  readonly rightVolume: number;
  /** Semitones. */
  readonly keyOffset: number;
  /** Whole per cent from the recording. */
  readonly tempo: number;
  readonly imageFit: ImageFit;
  readonly presenterNotes: string;
}

/** What lies behind a slide, in its columns. */
export type BackdropCells = Pick<
  SlideRow,
  'audio_background_type' | 'audio_background_id' | 'audio_background_image_fit' | 'background_color'
>;

export type SlideFormField = keyof SlideForm;

export function formFromSlide(row: SlideRow): SlideForm {
  const percent = (level: number) => round(level * 100, 0);
  const isLoop = row.loop_media === 1;
  const length = row.frame_duration_seconds ? String(row.frame_duration_seconds) : '';
  return {
    ...trimFieldsOf(row),
    ...sanitiseTextOverlay(row),
    trimEnabled: row.start_time_seconds > 0 || row.end_time_seconds !== null,
    autoAdvance: row.hold_until_advanced !== 1,
    // A still's seconds and a loop's share one column.
    frameDuration: isLoop ? '' : length,
    loopMedia: isLoop,
    loopCrossfade: String(row.loop_crossfade_seconds),
    loopSetDuration: isLoop && length !== '',
    loopDuration: isLoop ? length : '',
    volume: percent(row.volume),
    splitTrack: row.split_track_enabled === 1,
    leftVolume: percent(row.split_track_left_volume),
    rightVolume: percent(row.split_track_right_volume),
    keyOffset: row.key_offset,
    tempo: tempoPercentOf(row.playback_rate),
    imageFit: row.image_fit,
    audio_background_type: row.audio_background_type,
    audio_background_id: row.audio_background_id,
    audio_background_image_fit: row.audio_background_image_fit,
    background_color: row.background_color,
    presenterNotes: row.presenter_notes ?? '',
  };
}

/** A change with what goes with it. */
export function withFollowing(change: Partial<SlideForm>, { loopCrossfade }: SlideForm): Partial<SlideForm> {
  if (change.trimEnabled === false) return { ...change, startTime: '0:00', endTime: '', trimEndMode: 'at' };
  // A loop is heard to jump without one.
  if (change.loopMedia && Number.parseFloat(loopCrossfade) === 0) return { ...change, loopCrossfade: '2' };
  return change;
}
