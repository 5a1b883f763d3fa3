import { defaultEntryTitle, hasGroupVisual, isDefaultEntryTitle } from '../../../shared/service-music/entry-title';
import { poolFromBedConfig } from '../../../shared/service-music/selection';
import { isSlideshow } from '../../../shared/slides/document';
import { project } from '../../../shared/slides/legacy/project';
import { parseJson, recordOf } from '../../../shared/values/json';
import type { SlideRecord } from '../../db/slides/slide-reads';

export interface TitleChange {
  readonly slideId: string;
  /** Null takes the title away. */
  readonly title: string | null;
}

type TitledSlide = Pick<SlideRecord, 'id' | 'groupId' | 'serviceRole' | 'customTitle' | 'layers'>;

/**
 * Walk-in music is called pre-service music and walk-out music post-service music, by their places in the playlist.
 * Only a title that the application gave is ever changed.
 */
export function planServiceMusicTitles(slides: readonly TitledSlide[]): TitleChange[] {
  const topLevel = slides.filter(({ groupId }) => groupId === null);
  return topLevel.flatMap((slide): TitleChange[] => {
    const { id: slideId, customTitle: current, serviceRole: role } = slide;
    const settings = isDefaultEntryTitle(current) ? serviceMusicSettings(slide) : null;
    if (!settings) return [];
    if (hasGroupVisual(settings)) {
      // It is named by its picture. One with slides of its own would fall back to the name of any slideshow.
      return slides.some(({ groupId }) => groupId === slideId) ? [] : [{ slideId, title: null }];
    }
    const [isFirst, isLast] = [slide === topLevel[0], slide === topLevel.at(-1)];
    const title = defaultEntryTitle({ role, isFirst, isLast, current });
    return title === current ? [] : [{ slideId, title }];
  });
}

/** The settings of a slideshow that plays service music; null for any other slide. */
function serviceMusicSettings({ layers }: TitledSlide): unknown {
  if (!isSlideshow(layers)) return null;
  const { group_config: stored } = project(layers);
  const settings = typeof stored === 'string' ? parseJson(stored) : stored;
  return poolFromBedConfig(recordOf(recordOf(settings).background).audio) ? settings : null;
}
