import { mediaUrlFor } from '../../../../shared/files/media-address';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';

type Queue = readonly PreparedSlide[];

/**
 * All that stands in each queue: a deletion asks for one file after the other, and a slideshow may have thousands of
 * slides. A queue never changes, another takes its place.
 */
const known = new WeakMap<Queue, ReadonlySet<unknown>>();

/**
 * A slide names its files in many places: by their ids, or, as a bed does its tracks, only by their addresses. The address of
 * an own file ends in its hash: only its id finds it.
 */
export function namesFile(slides: Queue, fileId: string): boolean {
  const facts = known.get(slides) ?? factsIn(slides);
  known.set(slides, facts);
  return facts.has(fileId) || facts.has(mediaUrlFor(fileId));
}

function factsIn(slides: Queue): ReadonlySet<unknown> {
  const facts = new Set<unknown>(slides);
  // What is added meanwhile has its turn, too; what slides share has only one.
  for (const fact of facts) {
    if (typeof fact !== 'object' || fact === null) continue;
    for (const inner of Object.values(fact)) facts.add(inner);
  }
  return facts;
}
