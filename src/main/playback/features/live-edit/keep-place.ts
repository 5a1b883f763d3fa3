import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { lacksFile } from './landed-slides';

type Slides = readonly PreparedSlide[];

/**
 * The slides as they are stored now, with the one that the service stands on where it has been removed meanwhile: after those
 * that came before it, and before those that came after. Where only its file has been deleted, it is in its own place as it
 * was. `taken` are the slides as the service has them.
 */
export function keepPlace(stored: Slides, taken: Slides, anchorSlideId: string | null): Slides {
  const anchorAt = taken.findIndex(({ id }) => id === anchorSlideId);
  if (anchorAt === -1) return stored;
  const standing = taken.filter(({ id, groupId }) => [id, groupId].includes(anchorSlideId));
  if (stored.some(({ id }) => id === anchorSlideId)) {
    return stored.map((slide) => {
      const before = lacksFile(slide) && standing.find(({ id }) => id === slide.id);
      return before ? { ...before, transition: slide.transition } : slide;
    });
  }
  const before = new Set(taken.slice(0, anchorAt).map(({ id }) => id));
  const after = new Set(taken.slice(anchorAt).map(({ id }) => id));
  // A slide that was moved across it is on the wrong side. Of equal places the first one has the most play on.
  const wrongSides = (place: number) =>
    stored.filter(({ id }, index) => (index < place ? after : before).has(id)).length;
  const places = [...stored.keys(), stored.length].filter((place) => !stored[place]?.isGroupChild);
  const [place = 0] = places.toSorted((one, other) => wrongSides(one) - wrongSides(other));
  return stored.toSpliced(place, 0, ...standing);
}
