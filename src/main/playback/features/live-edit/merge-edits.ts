import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { canonicalJson } from '../../../../shared/values/json';
import { bridgeEnd, groupSpanAt, isBridgeSlide } from '../../drivers/presenter-folding';
import type { MovedPads, QueuedPads } from '../pads/pad-at-end';

export interface EditedPlaylist {
  /** The queue that plays. */
  readonly live: readonly PreparedSlide[];
  /** The queue that the stored playlist would give now. */
  readonly incoming: readonly PreparedSlide[];
  readonly currentIndex: number;
  /** The stored slide that the service stands on: for a slide of a slideshow, the slideshow. */
  readonly anchorSlideId: string | null;
  /** The pads that the operator has put after the slide on air. */
  readonly pads: QueuedPads | null;
  /** Whether the bridge after what is on air stays, whatever the stored playlist says. */
  readonly keepsBridge: (bridge: readonly PreparedSlide[]) => boolean;
}

export interface MergedQueue {
  /** Up to what is on air, each slide has the place that it had. */
  readonly slides: readonly PreparedSlide[];
  /** Without a place in the stored playlist nothing of it is taken. */
  readonly hasPlace: boolean;
  readonly preserved: number;
  readonly transitionsPatched: 0 | 1;
  readonly staleBridgeSlides: number;
  /** What comes once the operator's pads are taken out. */
  readonly behindPads: Omit<MovedPads, 'start'> | null;
}

/**
 * The queue with the edits ahead of the service. What is on air, a whole slideshow too, and what has played stay as they
 * are, but for the way out of what is on air: that is still to be gone.
 */
export function mergeEdits(playlist: EditedPlaylist): MergedQueue {
  const { live, incoming, currentIndex, anchorSlideId, pads } = playlist;
  const anchorAt = placeOf(anchorSlideId, incoming);
  const anchor = incoming[anchorAt];
  const onAir = live[currentIndex];
  if (!anchor || !onAir) return { ...UNCHANGED, slides: live, preserved: live.length };

  const isOnBridge = isBridgeSlide(onAir);
  const isPadAhead = pads !== null && pads.start > currentIndex;
  const lastOnAir = isOnBridge ? currentIndex : (groupSpanAt(live, currentIndex)?.last ?? currentIndex);
  const bridgeLast = bridgeEnd(live, lastOnAir);
  const bridge = live.slice(lastOnAir + 1, bridgeLast + 1);
  const keepsBridge = isOnBridge || isPadAhead || (bridge.length > 0 && playlist.keepsBridge(bridge));
  const preserved = live.slice(0, (keepsBridge ? bridgeLast : lastOnAir) + 1);

  const newBridgeLast = bridgeEnd(incoming, anchorAt);
  const upcoming = incoming.slice((keepsBridge ? newBridgeLast : anchorAt) + 1);
  // On a bridge the way out is gone already, and before the operator's pads it isn't the slide's own.
  const leaves = isOnBridge || isPadAhead ? preserved : withExit(preserved, lastOnAir, anchor);
  return {
    slides: [...leaves, ...upcoming],
    hasPlace: true,
    preserved: preserved.length,
    transitionsPatched: leaves === preserved ? 0 : 1,
    staleBridgeSlides: keepsBridge ? 0 : bridge.length,
    behindPads: pads && {
      restore: incoming.slice(anchorAt + 1, newBridgeLast + 1),
      ...(isPadAhead && { restoreTransition: anchor.transition }),
    },
  };
}

const UNCHANGED = { hasPlace: false, transitionsPatched: 0, staleBridgeSlides: 0, behindPads: null } as const;

/** The last of a slideshow's slides stands for it, and the later copy for a slide that plays twice. */
function placeOf(anchorSlideId: string | null, slides: readonly PreparedSlide[]): number {
  if (anchorSlideId === null) return -1;
  return slides.findLastIndex(
    ({ id, isGroupChild, groupId }) => id === anchorSlideId || (isGroupChild && groupId === anchorSlideId),
  );
}

/** The slides themselves when the way out of the last one is as it was. */
function withExit(
  slides: readonly PreparedSlide[],
  last: number,
  { transition, groupLoop, groupExitTransition }: PreparedSlide,
): readonly PreparedSlide[] {
  const before = slides[last];
  if (!before) return slides;
  // The last slide of a looping slideshow goes back over its own connector.
  const exit = before.groupLoop === groupLoop ? transition : before.transition;
  const told = canonicalJson([before.transition, before.groupExitTransition]);
  if (told === canonicalJson([exit, groupExitTransition])) return slides;
  const { first } = groupSpanAt(slides, last) ?? { first: last };
  return slides.map((slide, index) =>
    index < first || index > last
      ? slide
      : { ...slide, groupExitTransition, transition: index === last ? exit : slide.transition },
  );
}
