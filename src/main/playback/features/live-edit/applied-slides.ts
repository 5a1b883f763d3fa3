import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { PreparedPlaylist } from '../../session/ports/start';

/** What an Apply has put into effect. */
export interface AppliedSlides {
  /** The slide that the service stood on. */
  readonly anchorId: string;
  /** The slides stored after it, but for those of its own slideshow. */
  readonly slideIds: ReadonlySet<string>;
}

export function appliedSlides(stored: readonly PreparedSlide[], anchorId: string): AppliedSlides {
  const anchorAt = stored.findIndex(({ id }) => id === anchorId);
  const after = anchorAt === -1 ? [] : stored.slice(anchorAt + 1);
  return { anchorId, slideIds: new Set(after.filter(({ groupId }) => groupId !== anchorId).map(({ id }) => id)) };
}

/** What edits are counted from after an Apply: those that it held back still wait. */
export function baselineAfterApply(
  before: PreparedPlaylist,
  stored: PreparedPlaylist,
  applied: AppliedSlides | null,
): PreparedPlaylist {
  const taken = { ...stored, finalAction: stored.finalAction ?? before.finalAction };
  const anchorAt = before.slides.findIndex(({ id }) => id === applied?.anchorId);
  const anchor = before.slides[anchorAt];
  if (!applied || !anchor) return { ...taken, slides: before.slides };

  const { anchorId, slideIds } = applied;
  const isApplied = ({ id }: PreparedSlide) => slideIds.has(id);
  const end = before.slides.findIndex(({ groupId }, index) => index > anchorAt && groupId !== anchorId);
  const transition = stored.slides.find(({ id }) => id === anchorId)?.transition ?? null;
  return {
    ...taken,
    slides: [
      // A played slide that was moved ahead plays again, and is held once.
      ...before.slides.slice(0, anchorAt).filter((slide) => !isApplied(slide)),
      { ...anchor, transition },
      ...before.slides.slice(anchorAt + 1, end === -1 ? undefined : end).filter((slide) => !isApplied(slide)),
      ...stored.slides.filter(isApplied),
    ],
  };
}
