import { clampLevel } from '../../shared/values/clamp-level';

/**
 * What the level slider does to both slides of one crossfade, from its request to its landing. Until the session has
 * landed the crossfade, the slider shows the leaving slide's level: a move is a ratio, and it scales both slides.
 */
export interface CrossfadeLevel {
  /** The session has landed the crossfade: the slider is the arriving slide's own level now. */
  readonly arrivingOwnsLevel: boolean;
  move(level: number): void;
  /** `leavingNow` is the level at which the leaving slide sounds; null for one without sound. */
  handToArriving(level: number, leavingNow: number | null): void;
  rampStarts(leavingNow: number): void;
  /** Where the arriving slide heads, given its own level; it may exceed 1. */
  arriving(own: number): number;
  /** Where the leaving slide falls from; null while it still follows the slider itself. */
  leaving(): number | null;
}

/** `requestedAt` is the slider at the request. */
export function createCrossfadeLevel(requestedAt: number): CrossfadeLevel {
  let slider = clampLevel(requestedAt);
  let arrivingBase = slider;
  let leavingBase = slider;
  let leavingStart: number | null = null;
  let rampStarted = false;
  let arrivingOwnsLevel = false;

  const leaving = () => (leavingStart === null ? null : leavingStart * ratio(slider, leavingBase));

  return {
    get arrivingOwnsLevel() {
      return arrivingOwnsLevel;
    },
    move(level) {
      slider = clampLevel(level);
    },
    handToArriving(level, leavingNow) {
      leavingStart = rampStarted ? clampLevel(leaving() ?? 0) : leavingNow;
      slider = clampLevel(level);
      arrivingBase = slider;
      leavingBase = slider;
      arrivingOwnsLevel = true;
    },
    rampStarts(leavingNow) {
      rampStarted = true;
      leavingStart = leavingNow;
      leavingBase = slider;
    },
    arriving: (own) => own * ratio(slider, arrivingBase),
    leaving,
  };
}

/** Nothing can be scaled against a slider that stood at 0. */
function ratio(slider: number, base: number): number {
  return base > 0 ? slider / base : 1;
}
