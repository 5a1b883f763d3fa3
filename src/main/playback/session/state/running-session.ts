import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { PlaybackSessionSnapshot } from '../../../../shared/playback/session-records';
import type { AdvanceTriggers } from '../../timing/advance';
import type { SeekLanding } from '../../timing/time-source';
import type { SessionDriver } from '../ports/driver';
import { type HeldStart, type LiveSession, newLiveSession, type SessionOpening } from './live-session';

/** The session with what only its own steps know; all of it goes with the session. */
export interface RunningSession extends LiveSession {
  /** What a press, or the slide's end, means for this kind of session. */
  readonly driver: SessionDriver;
  /** What ends the slide on air; null while nothing does. */
  triggers: AdvanceTriggers | null;
  /** Why the next step cuts: a fade would show the last frame of a slide that held, or it has missed its time. */
  pendingCut: 'released-hold' | 'faded' | null;
  /** Until then a Next cuts: the operator is looking for a slide. */
  rapidNavUntilMs: number;
  endOverride: PlaybackSessionSnapshot['endOverride'];
  /** The probed length of the file on air, read once a load. */
  fileDurationSec: number | null;
  /** The length of a file that nobody has measured, as far as its player tells. */
  toldLengthSec: number | null;
  /** What the transport shows in place of the unknown length of a streamed item. */
  shownLengthSec: number | null;
  heldStart: HeldStart | null;
  seekLanding: SeekLanding | null;
  /**
   * The occupancy of a slide that played out while it still faded in, or had no end. Its player says so only once: the
   * slide ends as soon as it can.
   */
  playedOutId: number | null;
  /** The exit's fade to black: from here on nothing moves the picture. */
  endFade: EndFade | null;
  /** The last fade to black that was shown before a hold; it counts for its own slide load alone. */
  pauseFade: ShownPauseFade | null;
  bedTrack: { readonly groupId: string; readonly id: string; readonly key: string | null } | null;
}

export interface ShownPauseFade {
  readonly occupancyId: number;
  readonly startSec: number;
}

export interface EndFade {
  readonly done: Promise<void>;
  finish(): void;
}

/** A session that has loaded nothing yet. */
export function newSession(opening: SessionOpening, driver: SessionDriver): RunningSession {
  return {
    ...newLiveSession(opening),
    driver,
    triggers: null,
    pendingCut: null,
    rapidNavUntilMs: 0,
    endOverride: 'none',
    fileDurationSec: null,
    toldLengthSec: null,
    shownLengthSec: null,
    heldStart: null,
    seekLanding: null,
    playedOutId: null,
    endFade: null,
    pauseFade: null,
    bedTrack: null,
  };
}

export function slideOnAir({ slides, currentIndex }: LiveSession): PreparedSlide | null {
  return slides[currentIndex] ?? null;
}

/** Puts a changed copy in place of the slide on air. */
export function changeSlideOnAir(
  live: LiveSession,
  changes: Partial<Pick<PreparedSlide, 'keyOffset' | 'playbackRate' | 'rightVolume'>>,
) {
  const slide = slideOnAir(live);
  if (!slide) return;
  const changed = Object.freeze({ ...slide, ...changes });
  live.slides = live.slides.map((other) => (other === slide ? changed : other));
}

/** Whether a window's report means an earlier slide; one without a stamp means the slide on air. */
export function isStale({ occupancyId }: LiveSession, stamp: string | null): boolean {
  return stamp !== null && stamp !== String(occupancyId);
}
