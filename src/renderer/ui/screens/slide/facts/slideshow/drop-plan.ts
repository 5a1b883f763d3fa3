import { mediaKindOf } from '../../../../../../shared/files/media-kinds';
import { type DropPlan, extensionOf } from '../../../../kit/drops/register-drop';

export const NOT_FOR_SLIDESHOWS = 'only images and videos can be added';

/** Pictures and films become slides, and the first sound the music under them: never in the place of other music. */
export function planSlideshowDrop(paths: readonly string[], hasBed: boolean): DropPlan {
  const taken: string[] = [];
  const skips: string[] = [];
  let isBedTaken = hasBed;
  for (const path of paths) {
    const kind = mediaKindOf(extensionOf(path));
    if (kind === null) skips.push(NOT_FOR_SLIDESHOWS);
    else if (kind === 'audio' && isBedTaken) skips.push('it already has audio');
    else taken.push(path);
    isBedTaken ||= kind === 'audio';
  }
  return { paths: taken, skips };
}
