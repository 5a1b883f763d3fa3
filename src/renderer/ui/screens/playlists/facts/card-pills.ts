/*
 * Turns a slide’s row into the small labelled facts on its card. One group leads with kind, length
 * and key; the other tells only the settings that differ from the usual. Both read the row without
 * changing it and return new arrays whose order is the order of the pills. A fact that has nothing
 * to say yields no pill, so callers need not filter.
 */
import { loopFadePlan } from '../../../../../engine/media/loop-plan';
import { BOOKEND_TITLES } from '../../../../../shared/customer-copy/running-order';
import { imageFitIsOffered, imageFitLabel } from '../../../../../shared/playlists/editor/backdrop-display';
import type { EditorFlags } from '../../../../../shared/playlists/editor/panel-gates';
import { effectiveMediaSeconds, songSeconds } from '../../../../../shared/playlists/editor/row-timing';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { FactPill } from '../../../../../shared/playlists/editor/song-card';
import { DEFAULT_HOLD_SECONDS } from '../../../../../shared/slides/default-timing';
import { tempoPercentOf } from '../../../../../shared/timing/key-tempo';
import { round } from '../../../../../shared/values/rounding';
import { clockTime } from '../../../../../shared/words/clock-time';
import { durationWords } from '../../../../../shared/words/duration-words';
import { keyLabel, tempoLabel } from '../../../../../shared/words/key-words';

/** What a card leads with: what the slide is, how long it lasts, its key. */
export function leadingPills(row: SlideRow): readonly FactPill[] {
  // A song answers from `row.song` alone. The row’s own key and timing fields, read further down,
  // play no part, so this case has to return first.
  if (row.song) {
    const { key, keyOffset } = row.song;
    const seconds = songSeconds(row.song);
    // Without a known length the stopwatch is left out rather than showing zero.
    const length = seconds > 0 ? [content('stopwatch', durationWords(seconds))] : [];
    return [...length, ...keyPill(key, keyOffset)];
  }
  const isHeld = row.hold_until_advanced === 1;
  // `||` rather than `??`, so a duration of 0 falls back to the default just as a missing one
  // does.
  const still = isHeld ? 'Hold' : `${row.frame_duration_seconds || DEFAULT_HOLD_SECONDS}s`;
  if (row.slide_type === 'background') return [content(isHeld ? 'hand' : 'image', still)];
  if (row.media_type === 'image') {
    const className = 'slide-pill-image-duration';
    return [content('image', 'Image'), { icon: isHeld ? 'hand' : 'clock', text: still, className }];
  }
  const icon = row.media_type === 'audio' ? 'music' : 'film';
  return [content(icon, mediaLength(row)), ...keyPill(row.music_key, row.key_offset)];
}

/** What the slide is, and how long it lasts. */
export const content = (icon: string, text: string): FactPill => ({ icon, text, className: 'slide-info-pill-content' });

function mediaLength(row: SlideRow): string {
  // A loop without a duration of its own has no end to tell, even when the file’s length is known:
  // a 9-second video that loops reads “∞”. With `frame_duration_seconds` at 90 it reads “1m 30s”.
  if (row.loop_media === 1 && !row.frame_duration_seconds) return '∞';
  const seconds = row.loop_media === 1 ? row.frame_duration_seconds : effectiveMediaSeconds(row);
  return seconds ? durationWords(seconds) : '--';
}

function keyPill(key: string | null, offset: number): readonly FactPill[] {
  // Without a key, `keyLabel` isn’t asked at all. G with an offset of 2 reads “Key: A (+2)”.
  const text = key && keyLabel(key, offset);
  return text ? [{ icon: null, text, className: 'slide-pill-music-key' }] : [];
}

/** What was set otherwise than usual. A sound's words are told by its backdrop. */
export function settingPills(row: SlideRow, flags: EditorFlags): readonly FactPill[] {
  const pills: FactPill[] = [];
  // Anything falsy is dropped here, which lets each call below write its condition and its text as
  // one expression.
  const add = (icon: string, text: string | null | false) => text && pills.push({ icon, text });
  // Levels are rounded before they are compared, so 0.996 counts as 100 and gets no pill.
  const percent = (level: number) => round(level * 100, 0);

  add('thumbtack', row.service_role && BOOKEND_TITLES[row.service_role]);
  add('gauge', flags.keyTempoPillsEnabled && tempoLabel(tempoPercentOf(row.playback_rate)));
  add('volume-high', percent(row.volume) !== 100 && `${percent(row.volume)}%`);
  const [left, right] = [percent(row.split_track_left_volume), percent(row.split_track_right_volume)];
  if (row.split_track_enabled === 1) {
    // With the mixer on, only a changed vocal level is told, and the left side isn’t mentioned.
    // With it off, both sides are shown even at 100:100.
    const isVocalMoved = right !== 100 && flags.vocalControlsEnabled && !row.vocal_gated;
    add('sliders', flags.splitTrackMixerEnabled ? isVocalMoved && `Vocal ${right}%` : `Split ${left}:${right}`);
  }
  add('scissors', row.start_time_seconds > 0 && `Start ${clockTime(row.start_time_seconds)}`);
  add(
    'scissors',
    row.end_time_seconds !== null && row.end_time_seconds > 0 && `End ${clockTime(row.end_time_seconds)}`,
  );
  add('note-sticky', Boolean(row.presenter_notes?.trim()) && 'Notes');
  // One lap runs from the start to the set end, or else to the end of the file: 10 to 60 makes 50
  // seconds. If neither end is known the lap is infinite, so an unknown length isn’t taken for a
  // short one.
  const lapSec = (row.end_time_seconds ?? row.duration_seconds ?? Number.POSITIVE_INFINITY) - row.start_time_seconds;
  const seam = loopFadePlan(lapSec, row.loop_crossfade_seconds);
  add('repeat', row.loop_media === 1 && (seam > 0 ? `Loop: ${seam}s crossfade` : 'Loop'));
  const isFitted = row.image_fit !== 'contain' && imageFitIsOffered(row.access_type);
  add('expand', isFitted && `Image: ${imageFitLabel(row.image_fit)}`);
  add('font', row.text_content !== null && row.media_type !== 'audio' && 'Text');
  return [...pills, ...videoSongPills(row)];
}

/** A song's video on its way to becoming the song. */
function videoSongPills({ video_song_notice: notice }: SlideRow): readonly FactPill[] {
  if (notice === 'updating') return [{ icon: 'circle-down', text: 'Updating', warning: true }];
  return notice === null ? [] : [{ icon: 'triangle-exclamation', text: 'Older format', warning: true }];
}
