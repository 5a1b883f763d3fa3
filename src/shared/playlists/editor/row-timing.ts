import { playbackRateOf } from '../../timing/key-tempo';
import { resolvePolicy, type SlideTimingInput, songInput } from '../../timing/slide-timing';
import type { SongSlideView } from '../playlist-rows';
import type { SlideRow } from './slide-row';

export type TimedRow = Pick<
  SlideRow,
  | 'slide_type'
  | 'media_type'
  | 'song'
  | 'hold_until_advanced'
  | 'loop_media'
  | 'frame_duration_seconds'
  | 'duration_seconds'
  | 'start_time_seconds'
  | 'end_time_seconds'
  | 'playback_rate'
>;

/** What a row says of its length, for the one rule that tells lengths. */
export function slideTimingInput(row: TimedRow): SlideTimingInput {
  if (row.slide_type === 'song') {
    return songInput(row.song?.durationSec ?? 0, playbackRateOf(row.song?.tempoPercent ?? 0));
  }
  return {
    mediaType: row.media_type,
    isBackground: row.slide_type === 'background',
    holdUntilAdvanced: row.hold_until_advanced === 1,
    loopMedia: row.loop_media === 1,
    frameDurationSeconds: row.frame_duration_seconds,
    fileDurationSeconds: row.duration_seconds,
    startTimeSeconds: row.start_time_seconds,
    endTimeSeconds: row.end_time_seconds,
    playbackRate: row.playback_rate,
  };
}

/** How long a song plays, at its tempo; 0 while it isn't on this computer. */
export const songSeconds = ({ durationSec, tempoPercent }: SongSlideView): number =>
  durationSec / playbackRateOf(tempoPercent);

/** How long a film or a sound plays between its trims, at its tempo; 0 while its length isn't known. */
export function effectiveMediaSeconds(row: TimedRow): number {
  const { duration_seconds: length, start_time_seconds: start, end_time_seconds: end, playback_rate: rate } = row;
  return resolvePolicy({ policy: 'media', length, trim: { start, end }, rate }) ?? 0;
}
