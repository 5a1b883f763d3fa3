import type { LegacyColumn } from '../../../../shared/slides/legacy/columns';
import { resolve } from '../../../../shared/timing/slide-timing';

/** What times a slide, in the older vocabulary. */
export type TimingColumn = Extract<
  LegacyColumn,
  | 'slide_type'
  | 'hold_until_advanced'
  | 'loop_media'
  | 'frame_duration_seconds'
  | 'start_time_seconds'
  | 'end_time_seconds'
  | 'playback_rate'
>;

/**
 * The seconds that a slide plays on air, as its row keeps them; null without a natural end. A flag or a length held as
 * text says nothing.
 */
export function resolveTimingSeconds(
  cells: Readonly<Record<TimingColumn, unknown>>,
  mediaType: string | null,
  fileDurationSeconds: number | null,
): number | null {
  const seconds = resolve(
    {
      mediaType,
      isBackground: cells.slide_type === 'background',
      holdUntilAdvanced: isSet(cells.hold_until_advanced),
      loopMedia: isSet(cells.loop_media),
      frameDurationSeconds: numberOrNull(cells.frame_duration_seconds),
      fileDurationSeconds,
      startTimeSeconds: numberOrNull(cells.start_time_seconds),
      endTimeSeconds: numberOrNull(cells.end_time_seconds),
      playbackRate: numberOrNull(cells.playback_rate),
    },
    'playbackClock',
  );
  return Number.isFinite(seconds) ? seconds : null;
}

const isSet = (cell: unknown) => cell === 1 || cell === true;
const numberOrNull = (cell: unknown) => (typeof cell === 'number' ? cell : null);
