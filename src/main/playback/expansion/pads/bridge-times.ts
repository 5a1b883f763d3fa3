import { round } from '../../../../shared/values/rounding';
import type { BridgeSettings } from './bridge-settings';

/** How long the pads of a bridge are on air, each with the fades on both its sides; null holds until the operator goes on. */
export interface BridgeTimes {
  readonly fadeSec: number;
  /** The one pad between two slides in the same key. */
  readonly onlyPadSec: number | null;
  readonly firstPadSec: number;
  readonly lastPadSec: number | null;
}

const LONGEST_FADE_SEC = 5;
const SHORTEST_FADE_SEC = 1.5;

export function bridgeTimes({ totalSec, firstPadSec }: Pick<BridgeSettings, 'totalSec' | 'firstPadSec'>): BridgeTimes {
  if (totalSec === null) {
    const fadeSec = LONGEST_FADE_SEC;
    return { fadeSec, onlyPadSec: null, firstPadSec: firstPadSec + fadeSec, lastPadSec: null };
  }
  // Three fades: in, from pad to pad, and out. The rest is for the last pad alone.
  const third = (totalSec - LONGEST_FADE_SEC) / 3;
  const fadeSec = round(Math.max(SHORTEST_FADE_SEC, Math.min(LONGEST_FADE_SEC, third)), 2);
  // The two pads overlap by one fade, so that together they last as long as was asked for.
  const eachSec = Math.max(fadeSec + 1, (totalSec + fadeSec) / 2);
  return { fadeSec, onlyPadSec: Math.max(2 * fadeSec + 1, totalSec), firstPadSec: eachSec, lastPadSec: eachSec };
}
