/*
 * Tells the windows the state of the session, its slide changes and its queue. Changes call
 * `broadcast`, which pushes at once or arms a single timer; the timer and `slideChange` both go
 * through `flush`, which reads `core.live` at that moment. So a delayed push carries the state as
 * it is then, not as it was when asked for.
 */
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { PlaybackPlaylistInfo, PlaybackPublicState } from '../../../../shared/playback/session-records';
import { anchorRealSlideId } from '../../drivers/presenter-folding';
import { playlistInfoOf, publicStateOf } from '../../records/session-records';
import type { SessionCore } from './core';
import { type RunningSession, slideOnAir } from './running-session';
import { endingLapSec, probedLengthsOf } from './slide-length';

/** What both windows are told. */
export interface Publishing {
  /** Pushes the state, at most once in 80 ms; its latest form always goes out. */
  broadcast(): void;
  /** Pushes the state at once. */
  flush(): void;
  /** The state goes first, or a window would draw the new slide by the old one's. */
  slideChange(live: RunningSession): void;
  announceQueue(live: RunningSession): void;
  publicState(): PlaybackPublicState | null;
  playlistInfo(live: RunningSession): PlaybackPlaylistInfo;
}

const PUSH_INTERVAL_MS = 80;

export function createPublishing(core: SessionCore): Publishing {
  const { ports, timers, features } = core;
  // Minus infinity lets the first broadcast go out without waiting.
  let pushedAtMs = Number.NEGATIVE_INFINITY;
  let told: { readonly slide: PreparedSlide; readonly asTold: PreparedSlide } | null = null;

  /** Made anew only when something of the slide has changed, not at every push. */
  function slideAsTold(live: RunningSession): PreparedSlide | null {
    const slide = slideOnAir(live);
    if (!slide) return null;
    const padAtEndOffered = features.padAtEnd.isOffered(slide);
    const padAtEndReady = features.padAtEnd.isReady(slide, live.occupancyId);
    // Comparing by identity is enough because a slide is never changed in place: a changed one is
    // a new object and misses here. With nothing told yet, `last` is null and the comparison below
    // fails, so a copy is made.
    const last = told?.slide === slide ? told.asTold : null;
    if (last?.padAtEndOffered === padAtEndOffered && last.padAtEndReady === padAtEndReady) return last;
    const asTold = Object.freeze({ ...slide, padAtEndOffered, padAtEndReady });
    told = { slide, asTold };
    return asTold;
  }

  function publicState(): PlaybackPublicState | null {
    const { live } = core;
    if (!live) return null;
    return publicStateOf(live, {
      shownLengthSec: live.shownLengthSec,
      pendingStartAt: live.heldStart,
      currentSlide: slideAsTold(live),
      lapIsSlideEnd: endingLapSec(live) !== null,
      isBlack: live.pauseFade?.occupancyId === live.occupancyId,
    });
  }

  function playlistInfo(live: RunningSession): PlaybackPlaylistInfo {
    return playlistInfoOf(live, probedLengthsOf(core, live.slides));
  }

  function flush(): void {
    // A push that was still waiting would only repeat this one.
    timers.stop('push');
    pushedAtMs = ports.clock();
    // With nothing on air this pushes null.
    ports.push('playback:state-update', publicState());
  }

  return {
    broadcast() {
      // The armed push will read this change, too. Arming again would move it back each time, and
      // steady changes could hold it off for good.
      if (timers.isArmed('push')) return;
      // The wait is the full interval from now, not the rest of it: after a push at 0 ms, a change
      // at 70 ms goes out at 150 ms.
      if (ports.clock() - pushedAtMs < PUSH_INTERVAL_MS) timers.after('push', PUSH_INTERVAL_MS, flush);
      else flush();
    },
    flush,
    slideChange(live) {
      flush();
      ports.push('playback:slide-change', {
        index: live.currentIndex,
        slide: slideAsTold(live),
        anchorSlideId: anchorRealSlideId(live.slides, live.currentIndex),
        occupancyId: live.occupancyId,
      });
    },
    announceQueue: (live) => ports.push('playback:playlist-info', playlistInfo(live)),
    publicState,
    playlistInfo,
  };
}
