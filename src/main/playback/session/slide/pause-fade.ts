import { FADE_TO_PAUSE_SECONDS, pauseAtEndFadesNow } from '../../../../shared/timing/fade-to-pause';
import { pauseWindowStartSec } from '../../timing/pause-fade-plan';
import { planPositionSec } from '../../timing/time-source';
import type { SessionCore } from '../state/core';
import { type RunningSession, slideOnAir } from '../state/running-session';
import { endingLapSec } from '../state/slide-length';
import type { Holds } from './holds';

/**
 * The fade to black before a slide holds. On a slide without an end, Pause at End fades to pause: at once, for four
 * seconds, and then it holds. It is lifted here only for the slide to be seen again: as another one comes, the windows
 * lift it. The exit's own fade stays.
 */
export interface PauseFade {
  /** The slide's plan has come to its fade. */
  show(live: RunningSession, startSec: number, durationSec: number): void;
  /** The position was moved: a fade that it has left begins anew when it comes there. */
  liftBeforeWindow(live: RunningSession): void;
  /** The lap that the fade belongs to has come round again. */
  liftForNextLap(live: RunningSession): void;
  /** A new plan goes on with the fade that is on screen. */
  keepOnReplan(live: RunningSession): void;

  /** Fades to pause, when Pause at End is armed on a slide that has no end. */
  startIfArmed(live: RunningSession): void;
  fadesToPause(): boolean;
  /** Takes the fade off, and with it the hold that Fade to pause came to; true when that started the transport. */
  release(live: RunningSession): boolean;
  /** The playlist has ended on black, and the operator plays on: the last slide is seen and heard again. */
  leaveEnd(live: RunningSession): void;
}

export function createPauseFade(core: SessionCore, holds: Holds): PauseFade {
  const { ports, timers } = core;

  const isShown = ({ pauseFade, occupancyId }: RunningSession) => pauseFade?.occupancyId === occupancyId;

  /** Whether the position is where the fade belongs, on the clock that the slide's end is planned by. */
  function isInWindow(live: RunningSession): boolean {
    const lapSec = endingLapSec(live);
    const positionSec = planPositionSec(slideOnAir(live), live.currentTime, live.mediaCurrentTime, lapSec);
    return positionSec >= (pauseWindowStartSec(lapSec ?? live.slideDuration) ?? live.pauseFade?.startSec ?? 0);
  }

  function show(live: RunningSession, startSec: number, duration: number): void {
    live.pauseFade = { occupancyId: live.occupancyId, startSec };
    ports.push('playback:pause-fade-start', { duration });
  }

  function takeDown(live: RunningSession): void {
    if (live.endFade) return;
    live.pauseFade = null;
    timers.stop('fade-to-pause');
    ports.push('playback:pause-fade-cancel', {});
  }

  function lift(live: RunningSession): void {
    if (isShown(live)) takeDown(live);
  }

  function fadeAgainLater(live: RunningSession): void {
    if (live.triggers) live.triggers.pauseFadeStarted = false;
    takeDown(live);
  }

  /** The transport may have been paused meanwhile: the fade on screen still ends in its hold. */
  function fadedToPause(live: RunningSession): void {
    if (!live.endFade) holds.land(live, 'faded');
  }

  return {
    show,
    liftBeforeWindow(live) {
      const holdsOn = live.hold !== null || timers.isArmed('fade-to-pause');
      if (isShown(live) && !holdsOn && !isInWindow(live)) fadeAgainLater(live);
    },
    liftForNextLap: fadeAgainLater,
    keepOnReplan(live) {
      const { triggers } = live;
      if (triggers?.pauseFadeStartSec != null && isShown(live) && isInWindow(live)) triggers.pauseFadeStarted = true;
    },
    startIfArmed(live) {
      const isArmed = live.endOverride === 'pauseAtEnd' && pauseAtEndFadesNow(live.slideDuration, slideOnAir(live));
      const hasFaded = timers.isArmed('fade-to-pause') || live.hold === 'faded';
      if (!isArmed || !live.isPlaying || live.endFade || hasFaded) return;
      show(live, live.currentTime, FADE_TO_PAUSE_SECONDS);
      timers.after('fade-to-pause', FADE_TO_PAUSE_SECONDS * 1000, () => fadedToPause(live));
    },
    fadesToPause: () => timers.isArmed('fade-to-pause'),
    release(live) {
      lift(live);
      return live.hold === 'faded' && holds.releaseFaded(live);
    },
    leaveEnd(live) {
      if (live.endedBy === null || !isShown(live)) return;
      live.endOverride = 'none';
      ports.push('playback:pause-at-end-change', { pauseAtEnd: false, lapIsSlideEnd: false });
      lift(live);
    },
  };
}
