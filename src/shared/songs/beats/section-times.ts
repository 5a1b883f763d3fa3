import type { SongPackage } from '../package/manifest';
import { derive } from './derivation';

/** A section's place in the recording. */
export interface SectionTime {
  readonly startSec: number;
  readonly durationSec: number;
}

/** End rings no longer than this: a recording exported without trimming would run on for minutes. */
const ENDING_MAX_SEC = 30;

/**
 * Every section by its id, as recorded, known before any stem is decoded. Each lasts until the next one starts; End
 * rings to the recording's end, and not at all while that is unknown.
 */
export function sectionTimes(song: SongPackage, recordingEndSec: number | null): Map<string, SectionTime> {
  const starts = startsOf(song);
  return new Map(
    song.sections.map(({ id, type }, index) => {
      const startSec = starts[index] ?? 0;
      const nextSec = starts[index + 1] ?? startSec;
      const durationSec = type === 'end' ? endingSec(startSec, recordingEndSec) : nextSec - startSec;
      return [id, { startSec, durationSec }];
    }),
  );
}

/** Every display frame asks, and a song as read never changes. */
const known = new WeakMap<SongPackage, readonly number[]>();

function startsOf(song: SongPackage): readonly number[] {
  const starts = known.get(song) ?? derive(song).sections.map(({ startSec }) => startSec);
  known.set(song, starts);
  return starts;
}

function endingSec(startSec: number, recordingEndSec: number | null): number {
  return recordingEndSec === null ? 0 : Math.min(ENDING_MAX_SEC, Math.max(0, recordingEndSec - startSec));
}
