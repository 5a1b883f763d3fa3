import { createStore } from 'zustand/vanilla';
import type { InsertPlace } from '../../facts/insert-place';

/** A slide that was chosen for a playlist, and whose file is still being downloaded. */
export interface ArrivingSlide {
  readonly playlistId: string;
  readonly fileId: string;
  readonly title: string;
  readonly place: InsertPlace;
}

/** The window's own: they come also while the operator works elsewhere. */
export const arrivingSlides = createStore<readonly ArrivingSlide[]>(() => []);

/** Answers what takes it out again, once it is in its playlist or isn't coming. */
export function showArriving(slide: ArrivingSlide): () => void {
  arrivingSlides.setState([...arrivingSlides.getState(), slide], true);
  return () =>
    arrivingSlides.setState(
      arrivingSlides.getState().filter((other) => other !== slide),
      true,
    );
}
