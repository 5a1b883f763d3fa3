import { rememberLast } from '../../values/remember-last';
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
export const sectionTimes = rememberLast((song: SongPackage, recordingEndSec: number | null): SectionTimes => {
  const starts = startsOf(song);
  return new Map(
    song.sections.map(({ id, type }, index) => {
      const startSec = starts[index] ?? 0;
      const nextSec = starts[index + 1] ?? startSec;
      const durationSec = type === 'end' ? endingSec(startSec, recordingEndSec) : nextSec - startSec;
      return [id, { startSec, durationSec }];
    }),
  );
});

export type SectionTimes = ReadonlyMap<string, SectionTime>;

const startsOf = rememberLast((song: SongPackage) => derive(song).sections.map(({ startSec }) => startSec));

function endingSec(startSec: number, recordingEndSec: number | null): number {
  return recordingEndSec === null ? 0 : Math.min(ENDING_MAX_SEC, Math.max(0, recordingEndSec - startSec));
}
