import type { PreparedTransition } from '../../../shared/playback/prepared-slide';
import { type CrossfadeTiming, crossfadeTiming } from '../../../shared/timing/crossfade-timing';

/** The numbers that a crossfade runs on, in the session and in both windows. */
export interface FadeShape extends CrossfadeTiming {
  readonly overlapSec: number;
}

/** A fade at a slide's own end. */
export interface SlideEndFade extends FadeShape {
  /** What the incoming slide's clock leaves out of the run. */
  readonly uncarriedSec: number;
}

export type ConnectorFade = Pick<FadeShape, 'totalSec' | 'fadeOutSec'>;

const DEFAULT_OVERLAP_SEC = 2;

/** A fade of 0 seconds is kept as a hard start or end; only an absent one is as long as the overlap. */
export function resolveCrossfade(connector: PreparedTransition | null): FadeShape {
  const stored = connector?.overlapDuration ?? 0;
  const overlapSec = stored > 0 ? stored : DEFAULT_OVERLAP_SEC;
  return {
    overlapSec,
    ...crossfadeTiming(connector?.fadeInDuration ?? overlapSec, connector?.fadeOutDuration ?? overlapSec),
  };
}

/**
 * The connector's own fade, or the longer rise that it asks for at a natural end. What follows then still comes when it
 * would have, so the incoming slide's clock counts only the connector's own length.
 */
export function resolveSlideEndCrossfade(
  connector: PreparedTransition | null,
  availableSec = Number.POSITIVE_INFINITY,
): SlideEndFade {
  const own = resolveCrossfade(connector);
  const leadSec = Math.min(connector?.naturalEndLeadSec ?? 0, availableSec);
  if (leadSec <= own.totalSec) return { ...own, uncarriedSec: 0 };
  return {
    overlapSec: leadSec,
    ...crossfadeTiming(leadSec, own.fadeOutSec),
    uncarriedSec: leadSec - own.totalSec,
  };
}

/** The slide second that a fade begins at; never, on a slide without an end. */
export function transitionStartAt(slideDurationSec: number, totalSec: number): number {
  return Number.isFinite(slideDurationSec) ? Math.max(0, slideDurationSec - totalSec) : Number.POSITIVE_INFINITY;
}

/** A crossfade without a length is a cut. */
export function isCrossfade(connector: PreparedTransition | null): boolean {
  return connector?.type === 'crossfade' && resolveCrossfade(connector).totalSec > 0;
}

export function isPauseUntilAdvanced(connector: PreparedTransition | null): boolean {
  return connector?.type === 'pause_until_advanced';
}

export function connectorFade(connector: PreparedTransition | null): ConnectorFade {
  return isCrossfade(connector) ? resolveCrossfade(connector) : { totalSec: 0, fadeOutSec: 0 };
}
