/** When both sides of a crossfade move, in seconds from its start. */
export interface CrossfadeTiming {
  readonly fadeInSec: number;
  readonly fadeOutSec: number;
  /** The outgoing side stays at its full level until then. */
  readonly fadeOutDelaySec: number;
  readonly totalSec: number;
}

/** Each side's share of its own level. */
export interface CrossfadeLevels {
  readonly outgoing: number;
  readonly incoming: number;
}

/** Both fades end together, so a shorter fade-out never dips the loudness. */
export function crossfadeTiming(fadeInSec: number, fadeOutSec: number): CrossfadeTiming {
  const totalSec = Math.max(fadeInSec, fadeOutSec);
  return { fadeInSec, fadeOutSec, fadeOutDelaySec: totalSec - fadeOutSec, totalSec };
}

export function crossfadeLevelsAt(
  { fadeInSec, fadeOutSec, fadeOutDelaySec }: Omit<CrossfadeTiming, 'totalSec'>,
  atSec: number,
): CrossfadeLevels {
  return {
    outgoing: atSec < fadeOutDelaySec ? 1 : 1 - shareOf(fadeOutSec, atSec - fadeOutDelaySec),
    incoming: shareOf(fadeInSec, atSec),
  };
}

/** How much of a fade has run; one without a length is over as it begins. */
function shareOf(lengthSec: number, runSec: number): number {
  return lengthSec > 0 ? Math.min(1, Math.max(0, runSec / lengthSec)) : 1;
}
