import { seamThreshold } from '../../media/loop-plan';

/**
 * Says when the next lap of a silent background video is warmed up and when its crossfade begins; the owner runs the
 * crossfade. It serves one lap: the video that follows gets a loop of its own.
 */
export interface BackgroundVideoLoop {
  /** How long the laps cross: at most half a clip, or the next lap would end before it is fully there. */
  readonly fadeSeconds: number;
  enter(video: Pick<HTMLVideoElement, 'currentTime'>): void;
  /** The next lap's element once it is due; null before. */
  maybePreload(stage: { readonly isTransitioning: boolean }): HTMLVideoElement | null;
  preloaded(): HTMLVideoElement | null;
  atSeam(): boolean;
}

export interface BackgroundVideoLoopOptions {
  readonly video: Pick<HTMLVideoElement, 'currentTime' | 'duration' | 'src'>;
  /** Anything but a positive number asks for the usual length. */
  readonly configuredFadeSeconds: number;
  /** Builds the next lap's element, unseen, beside the present one. */
  readonly makeClone: () => HTMLVideoElement;
}

const USUAL_FADE_SEC = 5;
const WARM_UP_SEC = 2;

export function createBackgroundVideoLoop(options: BackgroundVideoLoopOptions): BackgroundVideoLoop {
  const { video, configuredFadeSeconds, makeClone } = options;
  let clone: HTMLVideoElement | null = null;

  const hasLength = () => Number.isFinite(video.duration) && video.duration > 0;
  function fadeSeconds() {
    const wanted = configuredFadeSeconds > 0 ? configuredFadeSeconds : USUAL_FADE_SEC;
    return hasLength() ? Math.min(wanted, video.duration / 2) : wanted;
  }

  return {
    get fadeSeconds() {
      return fadeSeconds();
    },
    enter(entered) {
      entered.currentTime = 0;
    },
    maybePreload({ isTransitioning }) {
      if (clone || !hasLength() || video.currentTime < video.duration - fadeSeconds() - WARM_UP_SEC) return clone;
      // Media of the application's own scheme costs more to open, and the slides' crossfade needs the time.
      if (isTransitioning && video.src.startsWith('qxmedia://')) return null;
      clone = makeClone();
      clone.currentTime = 0;
      return clone;
    },
    preloaded: () => clone,
    atSeam: () => hasLength() && video.currentTime >= seamThreshold(video.duration, fadeSeconds()),
  };
}
