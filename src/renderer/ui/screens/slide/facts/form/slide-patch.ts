import type { Columns } from '../../../../../../shared/ipc/playlists';
import { type EditorFlags, gatesForSlide } from '../../../../../../shared/playlists/editor/panel-gates';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { trimmedOverlay } from '../../../../../../shared/slides/look/text-overlay';
import { isStaticSlide } from '../../../../../../shared/slides/pad-key/stored-slide-key';
import { playbackRateOf } from '../../../../../../shared/timing/key-tempo';
import { changedMembers } from '../../../../../../shared/values/changed-members';
import { formFromSlide, type SlideForm } from './slide-form';
import { resolveTrim } from './trim';

/**
 * The columns that a form changes of its slide: whatever nobody has touched stays as exact as it is stored, and a level that
 * the running service moves meanwhile isn't put back.
 */
export function changedColumns(form: SlideForm, row: SlideRow, flags: EditorFlags): Columns {
  const columns = buildSlideSettingsPatch(form, row, flags);
  const changed = changedMembers(columns, buildSlideSettingsPatch(formFromSlide(row), row, flags));
  if (!Object.keys(changed).some(isSplitColumn)) return changed;
  // A channel's level is refused without the flag that it counts under.
  return { ...changed, ...Object.fromEntries(Object.entries(columns).filter(([column]) => isSplitColumn(column))) };
}

const isSplitColumn = (column: string): boolean => column.startsWith('split_track_');

/** All that a form says of its slide, by column; what the slide can't have is left out. */
function buildSlideSettingsPatch(form: SlideForm, row: SlideRow, flags: EditorFlags): Columns {
  const notes = { presenter_notes: form.presenterNotes.trim() || null };
  // A song's own settings are changed as a song's.
  if (row.slide_type === 'song') return notes;
  const isMedia = row.media_type === 'video' || row.media_type === 'audio';
  return {
    ...notes,
    ...(trimmedOverlay(form) ?? { text_content: null }),
    ...backdropColumns(form, row),
    ...(isMedia && mediaColumns(form, row, flags)),
    ...(isStaticSlide(row) && {
      hold_until_advanced: form.autoAdvance ? 0 : 1,
      frame_duration_seconds: secondsOf(form.frameDuration),
    }),
    ...(row.media_type === 'image' && { image_fit: form.imageFit }),
  };
}

function mediaColumns(form: SlideForm, row: SlideRow, flags: EditorFlags): Columns {
  const { startSec, endSec } = resolveTrim(form, row);
  const { loopMedia, loopSetDuration, loopDuration, loopCrossfade } = form;
  return {
    volume: form.volume / 100,
    start_time_seconds: startSec,
    end_time_seconds: endSec,
    loop_media: loopMedia ? 1 : 0,
    loop_crossfade_seconds: Math.min(LONGEST_SEAM_SEC, Math.max(0, Number.parseFloat(loopCrossfade) || 0)),
    frame_duration_seconds: loopMedia && loopSetDuration ? secondsOf(loopDuration) : null,
    ...splitColumns(form, flags),
    ...(gatesForSlide(row, flags).keyTempoVisible && {
      key_offset: form.keyOffset,
      playback_rate: playbackRateOf(form.tempo),
    }),
  };
}

const LONGEST_SEAM_SEC = 10;

function splitColumns({ splitTrack, leftVolume, rightVolume }: SlideForm, flags: EditorFlags): Columns {
  if (flags.splitTrackMixerEnabled) {
    const vocals = flags.vocalControlsEnabled ? rightVolume / 100 : 1;
    return { split_track_enabled: 1, split_track_left_volume: 1, split_track_right_volume: vocals };
  }
  if (!splitTrack) return { split_track_enabled: 0 };
  return {
    split_track_enabled: 1,
    split_track_left_volume: leftVolume / 100,
    split_track_right_volume: rightVolume / 100,
  };
}

/** A colour slide's fill has a column of its own. */
function backdropColumns(form: SlideForm, row: SlideRow): Columns {
  if (row.slide_type === 'background') return { background_color: form.background_color };
  if (row.media_type !== 'audio') return {};
  const { audio_background_type, audio_background_id, audio_background_image_fit } = form;
  const hasPicture = audio_background_type === 'image' || audio_background_type === 'video';
  return { audio_background_type, audio_background_id, ...(hasPicture && { audio_background_image_fit }) };
}

/** The seconds that something lasts; null for its own length. */
function secondsOf(text: string): number | null {
  const seconds = Number.parseFloat(text);
  return seconds > 0 && Number.isFinite(seconds) ? Math.max(1, seconds) : null;
}
