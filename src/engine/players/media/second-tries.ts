/** Says how often media on disk is loaded again that failed: a stick or a network drive may be back in a moment. */
export interface SecondTries {
  /** How long to wait before the next try; null when the media is to be given up. */
  afterFailure(element: Pick<HTMLMediaElement, 'error' | 'currentTime'>): number | null;
}

/** Whoever runs the service waits as long to hear of a file that is gone for good. */
const WAITS_MS = [100, 400, 1000, 2000];

export function createSecondTries(): SecondTries {
  let failures = 0;
  let failedAtSec = 0;

  return {
    afterFailure({ error, currentTime }) {
      // It was read, and is no media.
      if (error?.message.includes('DEMUXER_ERROR')) return null;
      if (Math.abs(currentTime - failedAtSec) > 1) failures = 0;
      failedAtSec = currentTime;
      const waitMs = WAITS_MS[failures] ?? null;
      failures += 1;
      return waitMs;
    },
  };
}
