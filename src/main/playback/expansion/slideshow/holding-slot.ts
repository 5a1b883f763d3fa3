import type { GroupBackground, PlayableSlide, SlideshowEntry } from '../../../../shared/playback/prepared-slide';
import { isDefaultEntryTitle } from '../../../../shared/service-music/entry-title';
import { groupFacts, UNTITLED_SLIDESHOW } from './group-facts';

/** A slideshow without slides: its background holds until the operator goes on. */
export function holdingSlot(entry: SlideshowEntry, background: GroupBackground | null): PlayableSlide {
  return {
    ...entry,
    ...groupFacts(entry, background, 0),
    slideType: 'background',
    fileId: null,
    mediaUrl: null,
    mediaType: null,
    backgroundColor: null,
    transparentBackground: true,
    startTime: 0,
    endTime: null,
    playbackRate: 1,
    volume: 1,
    loop: false,
    frameDuration: null,
    holdUntilAdvanced: true,
    transition: null,
    groupIsEntry: true,
    groupTitle: entryTitle(entry, background),
    groupLoop: false,
    groupChildCount: 1,
    groupChildNumber: 1,
  };
}

/** The operator's own title, else the music or picture that fills the slideshow. */
function entryTitle({ groupTitle }: SlideshowEntry, background: GroupBackground | null): string {
  const own = groupTitle?.trim() ?? '';
  const chosen = isDefaultEntryTitle(own) ? '' : own;
  return chosen || background?.audio?.title || background?.visual.title || own || UNTITLED_SLIDESHOW;
}
