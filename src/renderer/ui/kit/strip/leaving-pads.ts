import { type RefObject, useLayoutEffect, useState } from 'react';
import type { StripBlock } from '../../../../shared/songs/strip/drawn/song-strip';
import type { StripPad } from '../../../../shared/songs/strip/drawn/strip-pads';

type Pads = ReadonlyMap<string, StripPad>;

/** A strip's pads by the block that each follows, and those that it has just let go, which shrink away as they were. */
export interface FollowedPads {
  readonly shown: Pads;
  readonly leaving: Pads;
  /** Grows each time that pads start to leave. */
  readonly round: number;
}

const NO_PADS: FollowedPads = { shown: new Map(), leaving: new Map(), round: 0 };

/** A pad and its gap, as the sheet draws them. */
const LEAVING_WIDTH = '--qx-strip-leaving';
const SHRINKS = { [LEAVING_WIDTH]: ['41px', '0px'] };

/** The pads that shrink away on a strip, all by the one width that `track` has. */
export function useLeavingPads(blocks: readonly StripBlock[], track: RefObject<HTMLElement | null>): Pads {
  const [before, setFollowed] = useState(NO_PADS);
  const followed = followPads(before, blocks);
  if (followed !== before) setFollowed(followed);

  const { round } = followed;
  useLayoutEffect(() => {
    if (round === 0) return;
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    const shrinking = track.current?.animate(SHRINKS, { duration: isStill ? 0 : 300, easing: 'ease-in-out' });
    shrinking?.addEventListener('finish', () => setFollowed((all) => ({ ...all, leaving: NO_PADS.leaving })));
    return () => shrinking?.cancel();
  }, [round, track]);
  return followed.leaving;
}

/** How wide each of them still is. */
export function leavingWidth(track: HTMLElement | null): number {
  return track ? Number.parseFloat(getComputedStyle(track).getPropertyValue(LEAVING_WIDTH)) || 0 : 0;
}

/** The same record while the strip has the same pads: it is drawn anew many times a second. */
function followPads(before: FollowedPads, blocks: readonly StripBlock[]): FollowedPads {
  const shown = new Map(blocks.flatMap(({ itemId, pad }) => (pad ? [[itemId, pad] as const] : [])));
  const isLetGo = ([itemId]: readonly [string, StripPad]) =>
    !shown.has(itemId) && blocks.some((block) => block.itemId === itemId);
  const letGo = new Map([...before.shown].filter(isLetGo));
  if (letGo.size > 0) return { shown, leaving: letGo, round: before.round + 1 };

  const leaving = new Map([...before.leaving].filter(isLetGo));
  const isSame =
    leaving.size === before.leaving.size &&
    shown.size === before.shown.size &&
    [...shown].every(([itemId, { state }]) => before.shown.get(itemId)?.state === state);
  return isSame ? before : { ...before, shown, leaving };
}
