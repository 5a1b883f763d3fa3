import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { SlideshowClock } from '../state/live-session';

/** The clock of the slideshow that the incoming slide belongs to: the one that runs, unless it begins anew. */
export function nextSlideshowClock(
  outgoing: SlideshowClock | null,
  outgoingSec: number,
  incoming: PreparedSlide,
  restartToken: number,
): SlideshowClock | null {
  const { isGroupChild, groupId } = incoming;
  if (!isGroupChild || !groupId) return null;
  if (outgoing?.groupId !== groupId || outgoing.restartToken !== restartToken) {
    return { groupId, restartToken, bankedSec: 0 };
  }
  return { ...outgoing, bankedSec: outgoing.bankedSec + Math.max(0, outgoingSec) };
}

/** The level of the bed that a slideshow's slide plays over; null for a slide without one. */
export function bedVolumeOf({ isGroupChild, groupId, groupBackground }: PreparedSlide): number | null {
  const bed = isGroupChild && groupId ? groupBackground?.audio : null;
  if (!bed) return null;
  return typeof bed.volume === 'number' && Number.isFinite(bed.volume) ? Math.min(1, Math.max(0, bed.volume)) : 1;
}
