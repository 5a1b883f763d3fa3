import type { PlaybackSession } from '../session';
import type { PauseFade } from '../slide/pause-fade';
import type { RunSlide } from '../slide/run';
import type { SessionCore } from '../state/core';
import { transitionStateOf } from '../state/live-session';
import type { Publishing } from '../state/publishing';
import { type RunningSession, slideOnAir } from '../state/running-session';
import { endingLapSec } from '../state/slide-length';
import type { Crossfades } from './crossfades';
import { isAtRest } from './steps';

/**
 * How the operator has the slide on air end, whatever its connector says: on black, or on a pad. One at most is armed,
 * and a second press takes it back.
 */
export type EndPresses = Pick<PlaybackSession, 'togglePauseAtEnd' | 'togglePadAtEnd'>;

export interface EndPressParts {
  readonly publishing: Publishing;
  readonly pauseFade: PauseFade;
  readonly runSlide: RunSlide;
  readonly crossfades: Crossfades;
}

export function createEndPresses(core: SessionCore, parts: EndPressParts): EndPresses {
  const { ports, features } = core;
  const { padAtEnd } = features;
  const { publishing, pauseFade, runSlide, crossfades } = parts;

  const tellPause = (live: RunningSession, pauseAtEnd: boolean) =>
    ports.push('playback:pause-at-end-change', { pauseAtEnd, lapIsSlideEnd: endingLapSec(live) !== null });
  const tellPad = (live: RunningSession, padOn: boolean) =>
    ports.push('playback:pad-at-end-change', { padAtEnd: padOn, lapIsSlideEnd: endingLapSec(live) !== null });

  /** The slide's end is another one now. A hold goes on holding. */
  function replan(live: RunningSession): void {
    live.triggers = null;
    if (live.hold) pauseFade.startIfArmed(live);
    else runSlide(live);
    publishing.broadcast();
  }

  /** Answers whether there were any. */
  function takePadsBack(live: RunningSession): boolean {
    const { currentSlideId: slideId, currentIndex: index } = live;
    const taken = padAtEnd.takeBack(index);
    if (taken) ports.log.event('playback.pad-at-end.removed', { slideId, index, ...taken });
    return taken !== null;
  }

  function padOff(live: RunningSession): void {
    const wasFading = live.crossfade !== null;
    live.endOverride = 'none';
    tellPad(live, false);
    // The pads leave the queue, and what comes after them moves.
    crossfades.cancel(live);
    const followsAt = live.currentIndex + 1;
    const hadPads = takePadsBack(live);
    replan(live);
    if (hadPads && wasFading && live.slides[followsAt]) live.driver.goToSlide(followsAt, false);
  }

  return {
    togglePauseAtEnd() {
      const { live } = core;
      if (!live || live.endFade) return { pauseAtEnd: live?.endOverride === 'pauseAtEnd' };
      const transitionState = transitionStateOf(live);
      crossfades.landPastDownbeat(live, 'pause-at-end');
      const before = live.endOverride;
      const pauseAtEnd = before !== 'pauseAtEnd';
      live.endOverride = pauseAtEnd ? 'pauseAtEnd' : 'none';
      if (before === 'padAtEnd') tellPad(live, false);
      if (pauseAtEnd) {
        // The slide plays on to its end, also when it was already being left.
        crossfades.cancel(live);
        takePadsBack(live);
      }
      const playsOn = !pauseAtEnd && pauseFade.release(live);
      if (!playsOn) replan(live);
      tellPause(live, pauseAtEnd);
      const { currentIndex: index } = live;
      ports.log.event('playback.pause-at-end.toggled', { pauseAtEnd, index, transitionState });
      return { pauseAtEnd };
    },

    togglePadAtEnd() {
      const { live } = core;
      if (!live || live.endFade) return { padAtEnd: live?.endOverride === 'padAtEnd' };
      const transitionState = transitionStateOf(live);
      crossfades.landPastDownbeat(live, 'pad-at-end');
      if (live.endOverride === 'padAtEnd') {
        padOff(live);
        return { padAtEnd: false };
      }
      const { currentIndex: index, crossfade } = live;
      const key = slideOnAir(live)?.musicKey ?? null;
      const inserted = padAtEnd.insert(index);
      if (!inserted) return { padAtEnd: false };

      const replacesPause = live.endOverride === 'pauseAtEnd';
      const hasEnded = isAtRest(live);
      live.endOverride = 'padAtEnd';
      if (replacesPause) {
        if (!hasEnded) pauseFade.release(live);
        tellPause(live, false);
      }
      crossfades.cancel(live);
      tellPad(live, true);
      // A slide that has ended, or was already being left, goes over to its pads at once.
      if (crossfade || hasEnded) live.driver.goToSlide(index + 1, false);
      else replan(live);
      const { pads, salvaged } = inserted;
      ports.log.event('playback.pad-at-end.inserted', {
        slideId: live.slides[index]?.id ?? null,
        index,
        key,
        fromKey: pads[0]?.musicKey ?? null,
        toKey: pads.at(-1)?.musicKey ?? null,
        pads: pads.length,
        salvaged,
        transitionState,
      });
      return { padAtEnd: true };
    },
  };
}
