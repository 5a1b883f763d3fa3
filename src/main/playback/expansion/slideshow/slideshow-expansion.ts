import type { PlayableSlide, PreparedSlide, SlideshowEntry } from '../../../../shared/playback/prepared-slide';
import type { HeldFile } from '../../prepare/files';
import { isSlidePlayable } from '../availability';
import { type ExpansionPlugin, SLIDESHOW_EXPANSION_NAME } from '../chain';
import { type BackgroundPorts, backgroundFileIds, resolveBackground } from './background';
import { applyEntryFade } from './entry-fade';
import { expandOneGroup } from './slots';

export interface SlideshowExpansionPorts extends Omit<BackgroundPorts, 'fileOf'> {
  /** By id; a file without a row is left out. */
  readonly filesOf: (fileIds: readonly string[]) => ReadonlyMap<string, HeldFile>;
}

/** Puts a slideshow's slides in the place of its row, over its background and with its own way in and out. */
export function createSlideshowExpansion({ filesOf, ...given }: SlideshowExpansionPorts): ExpansionPlugin {
  return {
    name: SLIDESHOW_EXPANSION_NAME,
    expand(slides) {
      if (!slides.some((slide) => isEntry(slide) || slide.isGroupChild)) return slides;
      const files = filesOf(slides.filter(isEntry).flatMap((entry) => backgroundFileIds(entry.groupBackground)));
      const ports: BackgroundPorts = { ...given, fileOf: (fileId) => files.get(fileId) ?? null };

      const queue: PreparedSlide[] = [];
      for (const [at, slide] of slides.entries()) {
        if (isEntry(slide)) {
          const children = childrenAfter(slides, at, slide).filter(isSlidePlayable);
          const background = resolveBackground(slide.groupBackground, ports);
          const { slots, entryFadeSec } = expandOneGroup(slide, children, background, given.log);
          if (slots.length > 0) applyEntryFade(queue, entryFadeSec);
          queue.push(...slots);
        } else if (!slide.isGroupChild) queue.push(slide);
      }
      return queue;
    },
  };
}

const isEntry = (slide: PreparedSlide): slide is SlideshowEntry => slide.slideType === 'group';

/** A child that doesn't directly follow its own slideshow's row has lost it, and isn't played. */
function childrenAfter(slides: readonly PreparedSlide[], at: number, { groupId }: SlideshowEntry): PlayableSlide[] {
  const children: PlayableSlide[] = [];
  for (const slide of slides.slice(at + 1)) {
    if (isEntry(slide) || !slide.isGroupChild || slide.groupId !== groupId) break;
    children.push(slide);
  }
  return children;
}
