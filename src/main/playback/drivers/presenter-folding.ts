import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { PSEUDO_ID_PREFIXES } from '../../../shared/playback/pseudo-slide-ids';
import type { GroupExit } from '../session/ports/driver';
import { isCrossfade, resolveCrossfade } from '../timing/transitions';

/**
 * The queue holds a slideshow as its slides, and the pads that an expansion put in. These rules fold it back to the
 * stored slides and whole slideshows that the operator thinks in.
 */

/** The neighbouring slides of one slideshow, by their places in the queue. */
export interface GroupSpan {
  readonly groupId: string;
  readonly first: number;
  readonly last: number;
}

/** Where the last slide of a looping slideshow goes back to, and the seconds of the fade into it. */
export interface GroupLoopBack {
  readonly index: number;
  readonly crossfade: number;
}

type Queue = readonly PreparedSlide[];

const prefixes = Object.values(PSEUDO_ID_PREFIXES);

/** Whether an expansion made the slide. */
export function isPseudoSlideId(id: string): boolean {
  return prefixes.some((prefix) => id.startsWith(prefix));
}

/**
 * The span last found in each queue: every push to the windows asks for it, and a slideshow may have thousands of slides.
 * A queue never changes, another takes its place.
 */
const found = new WeakMap<Queue, GroupSpan>();

/** Null for a slide that is part of no slideshow. */
export function groupSpanAt(slides: Queue, index: number): GroupSpan | null {
  const known = found.get(slides);
  if (known && index >= known.first && index <= known.last) return known;
  const groupId = groupIdAt(slides, index);
  if (groupId === null) return null;
  let first = index;
  while (groupIdAt(slides, first - 1) === groupId) first -= 1;
  let last = index;
  while (groupIdAt(slides, last + 1) === groupId) last += 1;
  const span = { groupId, first, last };
  found.set(slides, span);
  return span;
}

/** The stored slide that a position stands for: a slideshow owns its slides, and a pad belongs to the slide before. */
export function anchorRealSlideId(slides: Queue, index: number): string | null {
  for (let at = Math.min(index, slides.length - 1); at >= 0; at -= 1) {
    const groupId = groupIdAt(slides, at);
    if (groupId !== null) return groupId;
    const slide = slides[at];
    if (slide && !isPseudoSlideId(slide.id)) return slide.id;
  }
  return null;
}

/** The landing is the queue's length when nothing follows the slideshow. Null outside a slideshow. */
export function groupExitTarget(slides: Queue, index: number): GroupExit | null {
  const span = groupSpanAt(slides, index);
  if (!span) return null;
  // A looping slideshow's last slide leaves by a cut: that is its way back, not its way out.
  const transition = slides[index]?.groupExitTransition ?? slides[span.last]?.transition ?? null;
  return { index: span.last + 1, transition };
}

/** Only from the last of several slides: one alone loops over its own seam. */
export function groupLoopBackTarget(slides: Queue, index: number): GroupLoopBack | null {
  const span = slides[index]?.groupLoop ? groupSpanAt(slides, index) : null;
  if (!span || index !== span.last || span.first === span.last) return null;
  const into = slides[span.first]?.transition ?? null;
  return { index: span.first, crossfade: isCrossfade(into) ? resolveCrossfade(into).totalSec : 0 };
}

/** Whether a connector put the slide between two others; the slides of a slideshow are no bridge. */
export function isBridgeSlide({ isPseudo, isGroupChild }: PreparedSlide): boolean {
  return isPseudo && !isGroupChild;
}

/** The last place of the bridge that directly follows a place, which is the place itself without one. */
export function bridgeEnd(slides: Queue, after: number): number {
  const next = slides.findIndex((slide, at) => at > after && !isBridgeSlide(slide));
  return next === -1 ? slides.length - 1 : next - 1;
}

/** What the presenter shows as "Up Next"; the windows load the next slide of the queue ahead. */
export function nextLogicalSlide(slides: Queue, index: number): PreparedSlide | null {
  return slides[(groupSpanAt(slides, index)?.last ?? index) + 1] ?? null;
}

function groupIdAt(slides: Queue, index: number): string | null {
  const slide = slides[index];
  return slide?.isGroupChild ? slide.groupId || null : null;
}
