/*
 * Turns what the windows' players report into changes of the running session. A position passes
 * the checks for stamp and seek, then may teach the slide its length, lead the clock and set off
 * the advance, and is broadcast last. An end or an error is first matched against a running
 * crossfade, since it may mean the incoming slide. The handlers share the marks on the live
 * session: heldStart until the first report, seekLanding after a seek, playedOutId for an end that
 * came during a fade.
 */
import type { MediaTimeReport } from '../../../shared/ipc/playback-reports';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { absoluteMediaTimeOf, POSITION_TOLERANCE_SEC } from '../../../shared/timing/media-time';
import { isObject, nonEmptyString, textOrNull } from '../../../shared/values/json';
import { describeMediaError } from '../diagnostics/media-error';
import { type AdvanceTriggers, evaluateTriggers, mediaEndOf } from '../timing/advance';
import { chooseTimeSource, hasMediaClock, isPreSeekReport, mediaElapsedOf } from '../timing/time-source';
import type { PlaybackSession } from './session';
import type { SlideClock } from './slide/clock';
import type { PauseFade } from './slide/pause-fade';
import type { RunSlide } from './slide/run';
import type { SessionCore } from './state/core';
import type { RunningCrossfade } from './state/live-session';
import type { Publishing } from './state/publishing';
import { isStale, type RunningSession, slideOnAir } from './state/running-session';
import { endingLapSec, learnLength } from './state/slide-length';
import type { AutomaticAdvance } from './transport/automatic-advance';
import { sendPlayerTo } from './transport/steps';

/**
 * What the windows report of their players. The stamp alone says which slide a report means; none means the one on air.
 */
export type WindowReports = Pick<
  PlaybackSession,
  'updateMediaTime' | 'handleOutputMediaEnded' | 'handleMediaStall' | 'handleMediaError' | 'setCurrentBedTrack'
>;

export interface ReportParts {
  readonly clock: SlideClock;
  readonly publishing: Publishing;
  readonly pauseFade: PauseFade;
  readonly runSlide: RunSlide;
  readonly advance: AutomaticAdvance;
}

/**
 * Keeps no state of its own. Each handler reads core.live anew, because the session may have
 * changed since the last report, and does nothing when there is none.
 */
export function createWindowReports(core: SessionCore, parts: ReportParts): WindowReports {
  const { ports, diagnostics, features } = core;
  const { clock, publishing, pauseFade, runSlide, advance } = parts;

  /** The first report comes before the slide is heard; a player that opened elsewhere is sent to the resume point. */
  function openAtHeldStart(live: RunningSession, slide: PreparedSlide, report: MediaTimeReport, heldSec: number): void {
    // Cleared first, so the next report takes the ordinary path.
    live.heldStart = null;
    // heldSec is a place in the file, the clock counts from the slide's start. A resume point
    // beyond the slide lands on its end.
    clock.moveTo(live, Math.min(mediaElapsedOf(slide, heldSec), live.slideDuration));
    live.mediaCurrentTime = heldSec;
    live.mediaDuration = report.duration;
    // The held position is stored, not the reported one: with 95 held and 0.2 reported, the next
    // report is compared with 95.
    live.lastReportedMediaTime = heldSec;
    live.driver.playheadMoved();
    runSlide(live);
    publishing.broadcast();
    // Both sides are file positions. At 95 held, 0.2 calls for a seek and 95.3 doesn't.
    if (Math.abs(report.currentTime - heldSec) > POSITION_TOLERANCE_SEC) {
      sendPlayerTo(core, live, absoluteMediaTimeOf(slide, live.currentTime));
    }
  }

  /** Reports of the position that a seek left are dropped until the player gets there. */
  function isFromBeforeSeek(live: RunningSession, mediaTimeSec: number): boolean {
    if (!live.seekLanding) return false;
    // The clock takes part so that a player which never arrives isn't ignored for ever. The first
    // report to pass clears the mark, and later ones go unchecked.
    if (isPreSeekReport(live.seekLanding, mediaTimeSec, ports.clock())) return true;
    live.seekLanding = null;
    return false;
  }

  function lookAtTriggers(
    live: RunningSession,
    slide: PreparedSlide,
    triggers: AdvanceTriggers,
    { currentTime, duration }: MediaTimeReport,
  ): void {
    // A loop's file position starts over with each lap, so it can't show the end of a slide with a
    // length. A 6-second file on a 20-second slide never reports 20; the session's own position
    // gets there.
    if (slide.loop && Number.isFinite(live.slideDuration)) {
      advance.fire(live, evaluateTriggers(triggers, live.currentTime, live.slideDuration, 0));
      return;
    }
    const endSec = mediaEndOf(triggers, duration);
    // A position before the point where the pause fade begins means a new lap. With an end at 6
    // and a fade of 2 seconds, that is anything below 4. A fade longer than the file puts the
    // limit at 0, and no lap is seen.
    const lapCameRound = currentTime < Math.max(0, endSec - triggers.pauseFadeSec);
    if (triggers.pauseFadeStarted && lapCameRound && endingLapSec(live) !== null) pauseFade.liftForNextLap(live);
    advance.fire(live, evaluateTriggers(triggers, currentTime, endSec));
  }

  return {
    updateMediaTime(report) {
      const { live } = core;
      // NaN or Infinity must stop here, before it gets into the stored positions and the clock.
      if (!live || isStale(live, report.occupancyId) || !Number.isFinite(report.currentTime)) return;
      const slide = slideOnAir(live);
      if (!slide || !hasMediaClock(slide)) return;
      if (live.heldStart) return openAtHeldStart(live, slide, report, live.heldStart.seconds);
      // Told of its end, a player still reports for a moment from just short of it.
      const stoppedAtEnd = !live.isPlaying && live.currentTime >= live.slideDuration;
      // isFromBeforeSeek may clear the landing mark, so it is asked last, only for reports that
      // would otherwise count.
      if (stoppedAtEnd || isFromBeforeSeek(live, report.currentTime)) return;

      const { currentTime: currentSec } = report;
      live.mediaCurrentTime = currentSec;
      live.mediaDuration = report.duration;
      // A newly learned length changes when the slide ends, so the slide is run again before its
      // triggers are read below.
      if (learnLength(core, live, report.duration)) runSlide(live);
      // The previous position has to be read before it is overwritten two lines on.
      const { isPlaying: playing, lastReportedMediaTime: previousSec } = live;
      features.reports.mediaTimeReported(slide, { previousSec, currentSec, playing });
      live.lastReportedMediaTime = currentSec;
      // Other time sources keep their own clock. At normal rate, 25 in a file that starts at 5 is
      // 20 seconds into the slide.
      if (chooseTimeSource(slide) === 'media') clock.follow(live, mediaElapsedOf(slide, currentSec));
      // While paused, a report still moves the position but starts no advance.
      if (live.triggers && playing) lookAtTriggers(live, slide, live.triggers, report);
      features.reports.checkMilestones(currentSec);
      publishing.broadcast();
    },

    /** For a file that ends short of the length it names. */
    handleOutputMediaEnded(report) {
      const { live } = core;
      if (!live || live.endFade) return;
      const { occupancyId: reported } = report;
      const fade = fadeBringing(live, reported);
      // Noted before the stale check, which would drop the end of a slide that isn't on air yet.
      // The landing needs it, as the player won't say it twice.
      if (fade) live.playedOutId = fade.incomingOccupancyId;
      if (isStale(live, reported)) return diagnostics.timeline('nav', 'advance-ended-stale', { reported });
      if (live.crossfade) {
        // The operator may yet keep the slide on air, to hold at its end.
        if (live.playedOutId !== live.crossfade.incomingOccupancyId) live.playedOutId = live.occupancyId;
        // The running fade is already the advance, so a second must not start. If the incoming
        // slide has ended too, its mark stays: an end of 2 and then of 1 leaves 2 as played out.
        return diagnostics.timeline('nav', 'advance-ended-transitioning', { reported });
      }
      // The lap of a loop is reported as an end too, and counts only when a lap ends the slide.
      const loopsOn = slideOnAir(live)?.loop && endingLapSec(live) === null;
      if (loopsOn || !live.isPlaying || isFromBeforeSeek(live, report.currentTime)) return;
      // One that plays to its end without a length has it now.
      if (!live.triggers && learnLength(core, live, report.currentTime)) runSlide(live);
      // Read only now, since running the slide again may have set them.
      const { triggers } = live;
      if (!triggers) {
        live.playedOutId = live.occupancyId;
        return live.driver.slideEnded('media');
      }
      // A position report close to the end may have begun the advance already; the end must not
      // begin it again.
      if (triggers.advanceStarted) return;
      diagnostics.timeline('nav', 'advance-ended-signal', { kind: triggers.kind });
      advance.endNow(live, triggers);
    },

    handleMediaStall(report) {
      const { live } = core;
      if (!live || !isObject(report) || typeof report.buffering !== 'boolean') return;
      // A stamp that isn't text is treated as none and so means the slide on air.
      if (isStale(live, typeof report.occupancyId === 'string' ? report.occupancyId : null)) return;
      const { isPlaying: playing, currentTime: positionSec } = live;
      features.reports.bufferingChanged(report.buffering, { playing, positionSec });
    },

    handleMediaError(report) {
      const { live } = core;
      if (!live) return;
      const error = describeMediaError(report);
      // An error can come from the player of the incoming slide. It is then logged under that
      // slide, and the one on air isn't reported as paused.
      const fade = fadeBringing(live, error.occupancyId);
      const slide = fade ? (live.slides[fade.targetIndex] ?? null) : slideOnAir(live);
      const onAir = !isStale(live, error.occupancyId);
      if (onAir) features.reports.onPaused(live.currentTime);
      diagnostics.mediaFailed(slide, error);
      // A player that was never given a source has not failed to play.
      if (onAir && live.tag === 'single' && live.lastReportedMediaTime <= 0 && slide?.mediaUrl) {
        // Reached only when no position above 0 was reported: an item that fails at 12 seconds is
        // logged, but not counted as a failed play.
        features.reports.failPlay(live.currentTime, error.message ?? 'Media error');
      }
    },

    setCurrentBedTrack(report) {
      const { live } = core;
      if (!live) return;
      // Anything but an object with a groupId clears the track.
      const track = isObject(report) ? report : {};
      live.bedTrack = nonEmptyString(track.groupId)
        ? { groupId: track.groupId, id: textOrNull(track.id) ?? '', key: textOrNull(track.key) }
        : null;
    },
  };
}

/** The crossfade that brings the slide which a report means; null when none does. */
function fadeBringing({ crossfade }: RunningSession, stamp: string | null): RunningCrossfade | null {
  // The session's id is turned into text to match the stamp. A null stamp means the slide on air
  // and so never matches a fade.
  return crossfade && stamp === String(crossfade.incomingOccupancyId) ? crossfade : null;
}
