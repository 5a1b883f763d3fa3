/**
 * The course of every crossfade, in seconds from its start. The incoming rises at once; the outgoing holds its level
 * until a fall of its own length ends together with the rise, so that a shorter fall never dips the loudness.
 */
export interface CrossfadeTiming {
  readonly fadeInSec: number;
  readonly fadeOutSec: number;
  /** Always follows from the two lengths, whatever start a connector stores. */
  readonly fadeOutDelaySec: number;
  readonly totalSec: number;
}

/** Each a fraction of that side's own level. */
export interface CrossfadeLevels {
  readonly outgoing: number;
  readonly incoming: number;
}

export function crossfadeTiming(fadeInSec: number, fadeOutSec: number): CrossfadeTiming {
  const totalSec = Math.max(fadeInSec, fadeOutSec);
  return { fadeInSec, fadeOutSec, fadeOutDelaySec: totalSec - fadeOutSec, totalSec };
}

/** Both ramps are linear in gain. */
export function crossfadeLevelsAt(
  { fadeInSec, fadeOutSec, fadeOutDelaySec }: Omit<CrossfadeTiming, 'totalSec'>,
  atSec: number,
): CrossfadeLevels {
  return { outgoing: 1 - fadeShareAt(atSec, fadeOutSec, fadeOutDelaySec), incoming: fadeShareAt(atSec, fadeInSec) };
}

/** How much of a fade has run. One without a length is over as it begins. */
export function fadeShareAt(atSec: number, lengthSec: number, delaySec = 0): number {
  const runSec = atSec - delaySec;
  if (runSec < 0) return 0;
  return lengthSec > 0 ? Math.min(1, runSec / lengthSec) : 1;
}
