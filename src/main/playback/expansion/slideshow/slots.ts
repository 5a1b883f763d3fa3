import type { Log } from '../../../../shared/log';
import type { PlayableSlide, SlideshowEntry } from '../../../../shared/playback/prepared-slide';
import { DEFAULT_EACH_SECONDS } from '../../../../shared/slides/slideshow/defaults';
import { resolve } from '../../../../shared/timing/slide-timing';
import { timingInputOf } from '../../../../shared/timing/timing-input';
import { positiveNum } from '../../../../shared/values/json';
import type { ResolvedBackground } from './background';
import { fadeWithin, groupCrossfadeTransition } from './entry-fade';
import { groupFacts, UNTITLED_SLIDESHOW } from './group-facts';
import { holdingSlot } from './holding-slot';
import { type TimedSlideshow, timedSlotCount } from './slot-count';

/** What takes a slideshow's place in the queue. */
export interface ExpandedGroup {
  readonly slots: readonly PlayableSlide[];
  /** How long the slideshow fades in over the slide before it. */
  readonly entryFadeSec: number;
}

/** The children are those that this computer can play. */
export function expandOneGroup(
  entry: SlideshowEntry,
  children: readonly PlayableSlide[],
  { background, configured }: ResolvedBackground,
  log: Log,
): ExpandedGroup {
  if (children.length === 0) {
    if (configured) return { slots: [holdingSlot(entry, background)], entryFadeSec: entry.loopCrossfade };
    log.warn('playback.slideshow.no-playable-slides', { groupId: entry.groupId });
    return { slots: [], entryFadeSec: 0 };
  }

  const eachSeconds = positiveNum(entry.groupEachSeconds) ?? DEFAULT_EACH_SECONDS;
  const seconds = children.map((child) =>
    resolve(timingInputOf(child, child.fileDurationSeconds), { name: 'groupChild', eachSeconds }),
  );
  const fadeSec = fadeWithin(entry.loopCrossfade, seconds);
  const isAlone = children.length === 1;
  const isTimed = entry.groupEndMode === 'timed';
  const isLooping = entry.groupEndMode === 'loop';
  const groupLoop = isLooping && !isAlone;
  const count = isTimed ? countTimed(entry, { eachSeconds, seconds, fadeSec }, log) : children.length;

  const within = groupCrossfadeTransition(fadeSec);
  // A looping slideshow goes back over its first slide's connector; its way out is the exit alone.
  const last = groupLoop ? null : entry.transition;
  const shown = {
    // One picture fills the whole time of its slideshow.
    stillSeconds: (isTimed && isAlone && positiveNum(entry.groupTotalSeconds)) || eachSeconds,
    holds: isLooping && isAlone,
    fadeSec,
    underBed: Boolean(background?.audio),
  };

  const slots: PlayableSlide[] = [];
  while (slots.length < count) {
    const isRepeat = slots.length > 0;
    for (const [place, child] of children.slice(0, count - slots.length).entries()) {
      slots.push({
        ...child,
        ...groupFacts(entry, background, slots.length),
        ...asShown(child, shown),
        groupTitle: entry.groupTitle?.trim() || UNTITLED_SLIDESHOW,
        groupLoop,
        groupEachSeconds: eachSeconds,
        groupChildCount: children.length,
        groupChildNumber: place + 1,
        groupChildSourceId: child.id,
        transparentBackground: child.slideType === 'background' && child.backgroundColor === null,
        transition: slots.length < count - 1 ? within : last,
        reportPlayback: child.reportPlayback && !isRepeat,
      });
    }
  }
  return { slots, entryFadeSec: fadeSec };
}

interface Shown {
  readonly stillSeconds: number;
  /** The one slide of a looping slideshow stays until the operator goes on. */
  readonly holds: boolean;
  readonly fadeSec: number;
  readonly underBed: boolean;
}

/** How the child lasts and sounds in its slideshow, whatever it stores for a place of its own. */
function asShown(child: PlayableSlide, { stillSeconds, holds, fadeSec, underBed }: Shown) {
  const hasClock = child.mediaType === 'video' || child.mediaType === 'audio';
  return {
    holdUntilAdvanced: holds,
    loop: holds && hasClock,
    loopCrossfade: holds && child.mediaType === 'video' ? fadeSec : child.loopCrossfade,
    frameDuration: hasClock ? (holds ? null : child.frameDuration) : stillSeconds,
    volume: hasClock && underBed ? 0 : child.volume,
  };
}

function countTimed(
  { groupId, groupTotalSeconds: totalSeconds }: SlideshowEntry,
  { eachSeconds, seconds, fadeSec }: Omit<TimedSlideshow, 'totalSeconds'> & { readonly eachSeconds: number },
  log: Log,
): number {
  // A film that nobody has measured counts as one of the others.
  const counted = seconds.map((sec) => (Number.isFinite(sec) ? sec : eachSeconds));
  const { emitCount, reason } = timedSlotCount({ totalSeconds, seconds: counted, fadeSec });
  const facts = { groupId, totalSeconds, eachSeconds };
  if (reason === 'unusable') log.warn('playback.slideshow.timed-total-unusable', facts);
  if (reason === 'clamped') {
    const requested = Math.ceil((totalSeconds ?? 0) / eachSeconds);
    log.warn('playback.slideshow.timed-total-clamped', { ...facts, requested, clamped: emitCount });
  }
  return emitCount;
}
