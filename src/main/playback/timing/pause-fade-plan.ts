/** The fade to black before a slide holds at its end. */
export interface PauseFadePlan {
  readonly durationSec: number;
  readonly startSec: number;
}

const LONGEST_FADE_SEC = 2;

/** Armed with less left than the fade takes, the hold gets a shorter fade. */
export function pauseFadePlan(slideDurationSec: number, remainingSec = Number.POSITIVE_INFINITY): PauseFadePlan {
  const durationSec = Math.max(0, Math.min(LONGEST_FADE_SEC, slideDurationSec, remainingSec));
  return { durationSec, startSec: Math.max(0, slideDurationSec - durationSec) };
}

/** Where the fade opens on a slide or lap of this length; null when it has no end. */
export function pauseWindowStartSec(lengthSec: number): number | null {
  return Number.isFinite(lengthSec) ? pauseFadePlan(lengthSec).startSec : null;
}
