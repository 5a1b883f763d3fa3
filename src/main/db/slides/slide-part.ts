/*
 * Joins the groups of slide operations, from reading to removing, into one flat object, so that a
 * caller needs no knowledge of how they are divided.
 */
import type { RepositoryPorts } from '../repository-ports';
import { createSlideAdds, type SlideAdds } from './add-slides';
import { createSlideEdits, type SlideEdits } from './edit-slides';
import { createSlideFiles, type SlideFiles } from './files/slide-files';
import { createSlideMoves, type SlideMoves } from './order/move-slides';
import { createSlideRemovals, type SlideRemovals } from './remove-slides';
import type { SlideReads } from './slide-reads';
import { createSlideStore } from './slide-store';

/** Every write of a slide's row goes through here. */
export type SlidePart = SlideReads & SlideFiles & SlideAdds & SlideEdits & SlideMoves & SlideRemovals;

export function createSlidePart(ports: RepositoryPorts): SlidePart {
  // All groups get this same store, and with it the same reads, positions and playlist stamps.
  const store = createSlideStore(ports);
  return {
    ...store.reads,
    ...createSlideFiles(store),
    ...createSlideAdds(store),
    ...createSlideEdits(store),
    ...createSlideMoves(store),
    ...createSlideRemovals(store),
  };
}
