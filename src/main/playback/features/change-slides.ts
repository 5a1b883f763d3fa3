import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { SessionForFeatures } from '../session/ports/features';

/** Puts changed copies in place of queued slides, and answers those that have changed, by their place. */
export function changeSlides(
  session: SessionForFeatures,
  changed: (slide: PreparedSlide, index: number) => PreparedSlide,
): ReadonlyMap<number, PreparedSlide> {
  const before = session.live()?.slides ?? [];
  const after = before.map(changed);
  const changes = new Map([...after.entries()].filter(([index, slide]) => slide !== before[index]));
  if (changes.size > 0) session.changeQueue(after);
  return changes;
}

/** The windows have the next slide already, and must hear when it has changed; the song on air is told by itself. */
export function tellNextSlide(session: SessionForFeatures, changes: ReadonlyMap<number, PreparedSlide>): void {
  const live = session.live();
  const slide = live && changes.get(live.currentIndex + 1);
  if (slide && slide.id !== live.currentSlideId) session.push('playback:song-content', { slide });
}
