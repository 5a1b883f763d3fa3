import type { FinalAction } from '../playback/session-records';
import type { ServiceRole } from '../slides/service-role';
import type { SlideshowEndMode } from '../slides/slideshow/healed-settings';

/** The two cards that stand before and after the service. */
export const BOOKEND_TITLES = {
  pre: 'Pre-service',
  post: 'Post-service',
} as const satisfies Record<ServiceRole, string>;

/** What happens after the last slide, in the order in which it is offered. */
export const FINAL_ACTION_COPY = {
  pause: { label: 'Pause until exited', description: 'Stay on the last slide until you exit playback' },
  exit: { label: 'Exit playback', description: 'Automatically exit and return to the editor' },
  loop: { label: 'Loop playlist', description: 'Start again from the first slide' },
} as const satisfies Record<FinalAction, object>;

/** How one slide gives way to the next. */
export const TRANSITION_COPY = {
  cut: { title: 'Auto-advance', description: 'Immediately advance when slide finishes' },
  /** After a slide that waits for the operator. */
  cutWhenHeld: { title: 'Cut', description: 'Switch instantly when you advance' },
  crossfade: { title: 'Crossfade', description: 'Overlap outgoing and incoming slides' },
  pause: { title: 'Pause until advanced', description: 'Wait for manual operator trigger' },
  pad: { title: 'Pad', description: 'Musical key bridge with audio pads' },
} as const;

export const AUTO_PAD_MODE_COPY = {
  hold: { label: 'Hold', description: 'Loop until you advance' },
  timed: { label: 'Timed', description: 'Play for a set duration' },
} as const;

/** How a slideshow ends, in the order in which it is offered. */
export const SLIDESHOW_END_COPY = {
  once: { icon: 'play', title: 'Play once', description: 'Move to the next slide after one cycle' },
  loop: { icon: 'repeat', title: 'Loop until advanced', description: 'Keep rotating until you press Next' },
  timed: { icon: 'clock', title: 'Loop for a set time', description: 'Then move to the next slide' },
} as const satisfies Record<SlideshowEndMode, object>;

/** Why a connector's pad won't sound as it says. */
export const TRANSITION_CONNECTOR_COPY = {
  padMissing: 'Audio pad missing — download to enable this transition.',
  padDormant: 'Auto-pad paused — an adjacent slide has no music key. Your settings are kept.',
  backgroundMissing: 'Background missing',
} as const;

/** Said round the slides' own titles, which stay as they are. Without a key, the music then playing tells it. */
export const autoPadHoldsNotice = (nextTitle: string, padKey: string | null): string =>
  `'${nextTitle}' has no music key, so the pad plays in ${padKey ?? 'the service music’s key'} and waits for you to advance. Your settings are kept.`;

export const autoPadLeadsNotice = (title: string, nextTitle: string, padKey: string): string =>
  `'${title}' has no music key, so the pad plays in ${padKey} to lead into '${nextTitle}'. Your settings are kept.`;

export const autoPadUnavailableNotice = (title: string): string => `Pad not available — key missing for ${title}`;

export const autoPadDormantNotice = (title: string): string =>
  `Auto-pad paused — '${title}' has no music key. Your settings are kept; it resumes if you move or replace that slide.`;

export const AUTO_PAD_RUNTIME_NOTICE =
  'Auto-pad needs a key on the next slide. Service music chooses its track when it starts, so there is no key to bridge into. Your settings are kept.';
