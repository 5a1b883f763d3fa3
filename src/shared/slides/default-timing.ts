import { isObject, recordOf } from '../values/json';
import { audioOf, type TimingPolicy } from './document';
import { DEFAULT_EACH_SECONDS } from './slideshow/defaults';

/** The length that a held still keeps. */
export const DEFAULT_HOLD_SECONDS = 30;

/** How long a slide lasts, decided when it is made or its slots change, not anew each time it plays. */
export type DefaultTiming = {
  policy: TimingPolicy;
  seconds: number | null;
  /** The slot whose own length decides; null when none does. */
  decided_by: 'visual' | 'audio.primary' | 'song' | null;
  rate: 1;
  authored: false;
};

/** The timing a new slide gets; `isChild` for a slide of a slideshow. */
export function defaultTiming(doc: unknown, { isChild = false }: { isChild?: boolean } = {}): DefaultTiming {
  const slots = recordOf(doc);
  const { kind } = recordOf(slots.visual);
  const { primary, background } = audioOf(slots);

  if (kind === 'children') return timing('rotation', null);
  if (isObject(slots.song) && !primary) return timing('media', 'song');
  if (background) return kind === 'video' ? timing('loop', 'visual') : timing('hold', null, DEFAULT_HOLD_SECONDS);
  if (primary && primary.muted !== true) return timing('media', 'audio.primary');
  if (kind === 'video') return timing('media', 'visual');
  return isChild ? timing('fixed', null, DEFAULT_EACH_SECONDS) : timing('hold', null, DEFAULT_HOLD_SECONDS);
}

function timing(
  policy: TimingPolicy,
  decidedBy: DefaultTiming['decided_by'],
  seconds: number | null = null,
): DefaultTiming {
  return { policy, seconds, decided_by: decidedBy, rate: 1, authored: false };
}
