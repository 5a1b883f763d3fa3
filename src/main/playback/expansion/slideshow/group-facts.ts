import type { GroupBackground, PlayableSlide, SlideshowEntry } from '../../../../shared/playback/prepared-slide';
import { PSEUDO_ID_PREFIXES } from '../../../../shared/playback/pseudo-slide-ids';

/** The name of a slideshow that has none. */
export const UNTITLED_SLIDESHOW = 'Slideshow';

/** What each slide that stands for a slideshow has from the slideshow's own row. */
export function groupFacts(entry: SlideshowEntry, background: GroupBackground | null, number: number) {
  return {
    id: `${PSEUDO_ID_PREFIXES.group}${entry.groupId}_${number}`,
    isPseudo: true,
    isGroupChild: true,
    groupId: entry.groupId,
    groupKind: 'slideshow',
    groupNotes: entry.presenterNotes,
    groupBackground: background,
    groupExitTransition: entry.transition,
    // The slides themselves are how the slideshow ends.
    groupEndMode: null,
    groupTotalSeconds: null,
    servicePhase: entry.servicePhase,
  } as const satisfies Partial<PlayableSlide>;
}
