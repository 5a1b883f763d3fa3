import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { createElapsedClock } from '../elapsed-clock';
import { createPlayerEmitter, type PlayerEmitter } from '../emitter';
import { NotSeekable } from '../not-seekable';
import type { SlidePlayer } from '../protocol';

/** What a still player shows of its slide, already in its place. */
export interface StillPicture {
  remove(): void;
  /** Settles once the picture is there or has failed; absent for one that always is. */
  readonly loaded?: Promise<void>;
  /** Absent for one that takes no time to draw. */
  decoded?(): Promise<void>;
}

const DEFAULT_DURATION_SEC = 30;

/**
 * Plays a slide that has no media to time it. The session ends it by the elapsed time that it tells, so it never says
 * itself that it has ended.
 */
export function createStillPlayer(
  name: string,
  draw: (slide: PreparedSlide, emit: PlayerEmitter['emit']) => StillPicture,
  clock = createElapsedClock(),
): SlidePlayer {
  const emitter = createPlayerEmitter();
  let picture: StillPicture | null = null;
  let durationSec = DEFAULT_DURATION_SEC;
  let laps = false;

  return {
    async prepare(slide) {
      durationSec = stillDurationSec(slide);
      laps = slide.loop && durationSec !== Number.POSITIVE_INFINITY;
      picture = draw(slide, emitter.emit);
    },
    async preload() {
      await picture?.loaded;
    },
    async decoded() {
      await picture?.decoded?.();
    },
    async start(atSec) {
      if (atSec === undefined) clock.resume();
      else clock.start(atSec);
    },
    pause: clock.pause,
    resume: clock.resume,
    async seek() {
      throw new NotSeekable(name);
    },
    stop: clock.pause,
    teardown() {
      clock.pause();
      picture?.remove();
      picture = null;
      emitter.clear();
    },
    time: () => ({
      kind: 'elapsed',
      currentSec: laps ? clock.currentSec % durationSec : clock.currentSec,
      durationSec,
    }),
    on: emitter.on,
  };
}

function stillDurationSec({ holdUntilAdvanced, frameDuration }: PreparedSlide): number {
  if (holdUntilAdvanced) return Number.POSITIVE_INFINITY;
  return frameDuration !== null && Number.isFinite(frameDuration) && frameDuration > 0
    ? frameDuration
    : DEFAULT_DURATION_SEC;
}
