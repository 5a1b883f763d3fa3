import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { clockTime, readClockTime } from '../../../../../../shared/words/clock-time';

/** The part of a file that plays, as it is typed. */
export interface TrimFields {
  readonly startTime: string;
  /** Empty is the file's own end. */
  readonly endTime: string;
  /** Whether the end is counted from the file's beginning or back from its end. */
  readonly trimEndMode: 'at' | 'from_end';
}

export type TrimmedRow = Pick<SlideRow, 'start_time_seconds' | 'end_time_seconds' | 'duration_seconds'>;

export interface Trim {
  readonly startSec: number;
  readonly endSec: number | null;
  /** What became of the times that can't be. */
  readonly warning: string | null;
}

/** Nothing for none. */
export const formatSecondsToTime = (seconds: number | null): string =>
  seconds !== null && seconds > 0 ? clockTime(seconds) : '';

export const trimFieldsOf = ({ start_time_seconds, end_time_seconds }: TrimmedRow): TrimFields => ({
  startTime: startText(start_time_seconds),
  endTime: formatSecondsToTime(end_time_seconds),
  trimEndMode: 'at',
});

const startText = (seconds: number): string => formatSecondsToTime(seconds) || '0:00';

/**
 * What the typed times come to. A time that can't be read leaves the stored one, and so does the text that stands for it: it
 * shows whole seconds, where the stored one is exact.
 */
export function resolveTrim({ startTime, endTime, trimEndMode }: TrimFields, row: TrimmedRow): Trim {
  const { start_time_seconds: storedStart, end_time_seconds: storedEnd } = row;
  const length = row.duration_seconds ?? 0;
  const stored = trimFieldsOf(row);

  const typedStart = startTime === stored.startTime ? storedStart : (readClockTime(startTime) ?? storedStart);
  const isStartBeyond = length > 0 && typedStart >= length && typedStart !== storedStart;
  const startSec = isStartBeyond ? storedStart : typedStart;

  const isStoredEnd = trimEndMode === 'at' && endTime === stored.endTime;
  let endSec = isStoredEnd ? storedEnd : typedEnd(endTime, trimEndMode, length, storedEnd);
  let warning = isStartBeyond ? `Start must be before the clip ends (${formatSecondsToTime(length)})` : null;
  if (endSec !== null && length > 0 && endSec > length) {
    endSec = length;
    warning = `End clamped to the clip length (${formatSecondsToTime(length)})`;
  }
  if (endSec !== null && endSec <= startSec) {
    endSec = null;
    warning = 'End must be after start — end cleared';
  }
  return { startSec, endSec, warning };
}

function typedEnd(text: string, mode: TrimFields['trimEndMode'], length: number, storedEnd: number | null) {
  const seconds = readClockTime(text);
  if (seconds === null) return storedEnd;
  if (seconds === 0) return null;
  return mode === 'from_end' && length > 0 ? length - seconds : seconds;
}

/** What the two fields show once they are left: a time that was corrected, or the stored one in the place of none. */
export function settledTrim(fields: TrimFields, row: TrimmedRow): Pick<TrimFields, 'startTime' | 'endTime'> {
  const { startSec, endSec } = resolveTrim(fields, row);
  const length = row.duration_seconds ?? 0;
  const isOffset = fields.trimEndMode === 'from_end' && length > 0;
  const typed = isOffset ? readClockTime(fields.endTime) : null;
  const end = isOffset && endSec !== null ? length - endSec : endSec;
  return { startTime: startText(startSec), endTime: formatSecondsToTime(typed || end) };
}

/** Under the end, as it is typed; empty where there is nothing to say. */
export function trimEndHint({ endTime, trimEndMode }: TrimFields, length: number | null): string {
  if (!length) return "Download to use 'from end'";
  const seconds = readClockTime(endTime);
  if (seconds === null) return '';
  if (seconds === 0) return 'Plays to end';
  if (trimEndMode === 'at') return '';
  return length > seconds ? `Ends at ${formatSecondsToTime(length - seconds)}` : 'End must be after start';
}
