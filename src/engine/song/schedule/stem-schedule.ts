import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { Plan } from '../../../shared/songs/plan/song-plan';
import { zip } from '../pieces/piece-list';
import type { StemStep } from '../pieces/stem-piece';
import { layOut } from './lay-out';
import type { ScheduleOptions } from './schedule-options';

/** What every stem plays, step by step. */
export interface StemSchedule {
  /** Each frame of them is one recording frame of plan time. */
  readonly steps: readonly StemStep[];
  /** A note that rings on into a pad, after the last step; the plan's clock stands still meanwhile. */
  readonly ringOut: readonly StemStep[];
}

/** The song is over, or what the deck holds already no longer leads anywhere. */
export const NOTHING: StemSchedule = { steps: [], ringOut: [] };

/** What a song plays from a plan second to the plan's end, or to the end of the item that a pad follows. */
export function stemSchedule(song: SongPackage, plan: Plan, options: ScheduleOptions): StemSchedule {
  const parts = layOut(song, plan, options);
  if (!parts) return NOTHING;
  const { band, vocals, ringOut } = parts;
  const steps = zip(band, vocals);
  // Should the two ever not fit together, the vocals sing what the band plays.
  return steps ? { steps, ringOut } : { steps: band.map((piece) => ({ band: piece, vocals: piece })), ringOut: [] };
}
