import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { countInSpan } from '../../../shared/songs/plan/count-in-span';
import { playStartPlanSec } from '../../../shared/songs/plan/pickups';
import { plan } from '../../../shared/songs/plan/song-plan';
import { rateOf } from '../../../shared/timing/media-time';
import { type ConnectorFade, connectorFade, type FadeShape } from './transitions';

/**
 * The count before a song runs over the end of the slide before it. Only the band hears it: the room hears the song
 * come in where it would have, or later by a gap.
 */
export interface CountInTiming {
  readonly bars: number;
  /** From where the counted play starts to the song's own start, at the slide's tempo. */
  readonly sec: number;
  /** How much earlier that is than a play without a count would start. */
  readonly leadSec: number;
}

/** Null when the song starts at once. */
export function countInTiming(slide: PreparedSlide | null, bars: number): CountInTiming | null {
  const { download, content } = slide?.song ?? {};
  const items = content?.arrangement?.items;
  if (!download || !items) return null;

  const songPlan = plan(download.song, items, download.recordingEndSec);
  const span = countInSpan(download.song, songPlan, bars);
  if (!span) return null;
  const countedStart = playStartPlanSec(download.song, songPlan, span.startPlanSec);
  if (countedStart >= 0) return null;
  const uncountedStart = playStartPlanSec(download.song, songPlan, null);
  const rate = rateOf(slide);
  return { bars, sec: -countedStart / rate, leadSec: (uncountedStart - countedStart) / rate };
}

/** Off anything but a pad: the slide on air falls over the whole count, and the step lands on the downbeat. */
function countInCrossfade(countSec: number): FadeShape {
  return { overlapSec: countSec, fadeInSec: 0, fadeOutSec: countSec, fadeOutDelaySec: 0, totalSec: countSec };
}

/** Off a pad: it holds through the count, or the room would hear silence until the band comes in. */
function countInFromPad(count: CountInTiming, padFadeOutSec: number): FadeShape {
  const fadeOutSec = Math.max(0, padFadeOutSec);
  return countInAtSlideEnd(count, { totalSec: fadeOutSec, fadeOutSec }, Number.POSITIVE_INFINITY);
}

/** An operator's step; without a length given, a pad falls as its own connector says. */
export function countInOnStep(count: CountInTiming, onAir: PreparedSlide | null, padFadeOutSec?: number): FadeShape {
  if (!onAir?.padPurpose) return countInCrossfade(count.sec);
  return countInFromPad(count, padFadeOutSec ?? connectorFade(onAir.transition).fadeOutSec);
}

/** At a slide's own end the count begins its lead before the connector would have started the song. */
export function countInAtSlideEnd(count: CountInTiming, connector: ConnectorFade, availableSec: number): FadeShape {
  const leadInSec = Math.max(0, Math.min(availableSec, count.leadSec + Math.max(0, connector.totalSec)));
  const fadeOutSec = Math.min(Math.max(0, connector.fadeOutSec), leadInSec);
  const totalSec = Math.max(leadInSec, count.sec);
  return { overlapSec: totalSec, fadeInSec: 0, fadeOutSec, fadeOutDelaySec: leadInSec - fadeOutSec, totalSec };
}
