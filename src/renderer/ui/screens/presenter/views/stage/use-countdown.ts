/*
 * Turns the store's running transition into a label and the seconds left. Each tick works from the
 * clock and the end time, so late ticks don't add up to an error.
 */
import { useEffect, useState } from 'react';
import { usePlaybackStore } from '../../state/playback-context';
import type { RunningTransition } from '../../state/state';

export interface Countdown {
  readonly label: RunningTransition['label'];
  readonly remainingSec: number;
}

const TICK_MS = 100;

/** What is left of the running crossfade or count-in; null once it has run out. */
export function useCountdown(): Countdown | null {
  const transition = usePlaybackStore((state) => state.transition);
  const [read, setRead] = useState<{ readonly of: RunningTransition; readonly remainingSec: number } | null>(null);

  useEffect(() => {
    if (!transition) return;
    const timer = setInterval(() => {
      const remainingSec = Math.max(0, (transition.endsAt - Date.now()) / 1000);
      setRead({ of: transition, remainingSec });
      if (remainingSec === 0) clearInterval(timer);
    }, TICK_MS);
    return () => clearInterval(timer);
  }, [transition]);

  if (!transition) return null;
  // A reading counts only for the transition it was taken from. Until a new one's first tick its
  // full length stands, not the 0 left by the last.
  const remainingSec = read?.of === transition ? read.remainingSec : transition.seconds;
  return remainingSec > 0 ? { label: transition.label, remainingSec } : null;
}
