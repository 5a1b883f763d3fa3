import type { Log } from '../../../shared/log';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { loopSeamGains } from '../../../shared/timing/loop-seam-blend';
import { SOFT_EDGE_SEC } from '../../media/fade-to';
import { seamThreshold } from '../../media/loop-plan';
import { scheduleLoopHealthCheck } from './lap-health';

/**
 * Laps a slide's media without a gap or a jump. Two elements take turns: while one plays, the other rests at the slide's
 * start, and is brought in by a crossfade or, without one, at the very moment at which the lap ends.
 */
export interface LoopController {
  /** Looks whether something is due; the time may start anew only after a pause. */
  onFrame(elapsedMs: number): void;
  /** The live lap's media has run out. */
  onEnded(): void;
  /** Both answer to the player's own, which moves the live lap. */
  onPause(): void;
  onResume(): void;
  /** The live lap is about to be moved: it is the only one then. */
  onSeek(): void;
  close(): void;
}

export interface Lap {
  readonly element: HTMLMediaElement;
  /** How much of the slide's level it has. */
  setShare(share: number): void;
  /** Brings it there as one of two laps that cross. */
  crossTo(share: 0 | 1, seconds: number): void;
}

/** The player whose media laps. */
export interface LoopHost {
  /** The lap that the slide's time follows. */
  live(): Lap;
  /** Builds another, silent and unseen. */
  createLap(): Lap;
  promote(lap: Lap): void;
  play(lap: Lap): void;
  /** Whether the live lap may be followed by another. */
  isArmed(): boolean;
  intendedPlaying(): boolean;
  /** How long the sound takes to begin a change of its level. */
  readonly soundLeadSec: number;
  readonly log: Log;
}

export interface LoopShape extends Pick<PreparedSlide, 'startTime' | 'endTime' | 'loopBlend'> {
  /** How long a lap of this length crosses with the next; 0 joins the two. */
  fadeSecOf(lapSec: number): number;
}

/** So long before its seam the next lap is brought to its start, where it decodes what it begins with. */
const READY_SEC = 2;
/** Within this reach of the end a timer takes over from the frames, which come too seldom to join two sounds. */
const AIM_SEC = 0.25;
/** So far in, the new lap has its picture up, and the one under it can go. */
const UNDER_WAY_SEC = 0.05;

/** Frames and the media's own clock differ by less than this while it plays. */
const STALLED_MS = 100;

/** A crossfade into the next lap; its times are those of the frames. */
interface Fade {
  readonly sec: number;
  sinceMs: number;
  progress: number;
  /** Null while the sound waits at `heldAt` for the media to move. */
  soundEndsAtMs: number | null;
  heldAt: number;
}

/** What the lap does that isn't the live one. */
type Turn = 'resting' | 'ready' | 'aimed' | 'arriving' | 'leaving';

export function createLoopController(host: LoopHost, shape: LoopShape): LoopController {
  const { startTime, loopBlend } = shape;
  let other: Lap | null = null;
  let turn: Turn = 'resting';
  let aim: ReturnType<typeof setTimeout>;
  let fade: Fade = { sec: 0, sinceMs: 0, progress: 0, heldAt: 0, soundEndsAtMs: null };
  let stopHealth: () => void = () => undefined;

  function makeReady(): Lap {
    other ??= host.createLap();
    if (other.element.error) other.element.load();
    other.element.currentTime = startTime;
    // Over the live picture, so that it can be faded in.
    host.live().element.after(other.element);
    turn = 'ready';
    return other;
  }

  function rest() {
    clearTimeout(aim);
    turn = 'resting';
    if (!other) return;
    other.element.pause();
    other.element.style.opacity = '0';
    other.setShare(0);
  }

  /** The sound goes its whole way ahead of the frames; it waits only for media that stalls. */
  function crossSound(next: Lap, elapsedMs: number) {
    const leftSec = ((1 - fade.progress) * fade.sec) / next.element.playbackRate;
    const endsAtMs = elapsedMs + leftSec * 1000;
    if (fade.soundEndsAtMs === null) {
      if (fade.progress === fade.heldAt) return;
      host.live().crossTo(0, leftSec);
      next.crossTo(1, leftSec);
      fade.soundEndsAtMs = endsAtMs;
    } else if (endsAtMs - fade.soundEndsAtMs > STALLED_MS) {
      holdSound(next);
    }
  }

  function holdSound(next: Lap) {
    if (fade.soundEndsAtMs === null) return;
    const gains = loopSeamGains(loopBlend, fade.progress);
    host.live().setShare(gains.outgoing);
    next.setShare(gains.incoming);
    fade.soundEndsAtMs = null;
    fade.heldAt = fade.progress;
  }

  function cross(next: Lap, elapsedMs: number) {
    // By the lap's own progress: a fade into media that stalls waits for it, but not for ever.
    // Its clock may step back a little as it starts.
    const progress = Math.max(fade.progress, (next.element.currentTime - startTime) / fade.sec);
    fade.progress = progress;
    // After a pause, the time has started anew.
    fade.sinceMs = Math.min(fade.sinceMs, elapsedMs);
    if (progress >= 1 || elapsedMs - fade.sinceMs > fade.sec * 3000 + 1000) {
      follow(next);
      return;
    }
    crossSound(next, elapsedMs);
    next.element.style.opacity = String(easeInOut(progress));
  }

  function join(next: Lap) {
    if (!hasMedia(next)) {
      repeat();
      return;
    }
    host.play(next);
    follow(next);
  }

  /** A file that has gone, or is slow, is at least still there in the live lap. */
  function repeat() {
    rest();
    const live = host.live();
    live.element.currentTime = startTime;
    host.play(live);
  }

  function follow(next: Lap) {
    const last = host.live();
    const path = turn === 'arriving' ? 'crossfade' : 'seamless';
    last.setShare(0);
    next.setShare(1);
    next.element.style.opacity = '1';
    other = last;
    turn = 'leaving';
    host.promote(next);
    stopHealth();
    stopHealth = scheduleLoopHealthCheck({
      element: next.element,
      intendedPlaying: host.intendedPlaying,
      restart() {
        if (!next.element.paused) next.element.currentTime = startTime;
        host.play(next);
      },
      path,
      log: host.log,
    });
  }

  function lookForSeam(live: HTMLMediaElement, elapsedMs: number) {
    const seam = seamOf(live, shape);
    if (!seam || live.currentTime < seam.atSec - READY_SEC) return;
    const next = other && turn === 'ready' ? other : makeReady();
    const leftSec = seam.endSec - live.currentTime;
    if (!hasMedia(next)) {
      if (leftSec <= 0) repeat();
    } else if (seam.fadeSec === 0) {
      if (leftSec <= AIM_SEC) aimAtEnd(next, leftSec / live.playbackRate);
    } else if (live.currentTime >= seam.atSec) {
      turn = 'arriving';
      const sec = Math.min(seam.fadeSec, Math.max(leftSec, SOFT_EDGE_SEC));
      fade = { sec, sinceMs: elapsedMs, progress: 0, heldAt: 0, soundEndsAtMs: null };
      host.play(next);
    }
  }

  function aimAtEnd(next: Lap, inSec: number) {
    turn = 'aimed';
    aim = setTimeout(
      () => {
        if (host.isArmed()) join(next);
        else turn = 'ready';
      },
      (inSec - SOFT_EDGE_SEC - host.soundLeadSec) * 1000,
    );
  }

  return {
    onFrame(elapsedMs) {
      if (other && turn === 'arriving') {
        cross(other, elapsedMs);
        return;
      }
      const { element } = host.live();
      if (turn === 'leaving' && element.currentTime > startTime + UNDER_WAY_SEC) rest();
      if ((turn === 'resting' || turn === 'ready') && host.isArmed()) lookForSeam(element, elapsedMs);
    },
    onEnded() {
      if (turn === 'arriving') return;
      clearTimeout(aim);
      join(other && (turn === 'ready' || turn === 'aimed') ? other : makeReady());
    },
    onPause() {
      // A lap that is half in stays so, and goes on with the live one.
      if (turn !== 'arriving') rest();
      else if (other) holdSound(other);
    },
    onResume() {
      if (other && turn === 'arriving') host.play(other);
    },
    onSeek() {
      rest();
      host.live().setShare(1);
    },
    close() {
      clearTimeout(aim);
      stopHealth();
    },
  };
}

function hasMedia({ element }: Lap): boolean {
  return element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
}

/** Where the lap's seam lies; null while the media doesn't know its length. */
function seamOf({ duration }: HTMLMediaElement, { startTime, endTime, fadeSecOf }: LoopShape) {
  const endSec = Math.min(endTime ?? Number.POSITIVE_INFINITY, duration);
  if (!Number.isFinite(endSec) || endSec <= 0) return null;
  const fadeSec = fadeSecOf(endSec - startTime);
  return { endSec, fadeSec, atSec: fadeSec > 0 ? seamThreshold(endSec, fadeSec) : endSec };
}

function easeInOut(progress: number): number {
  return progress * progress * (3 - 2 * progress);
}
