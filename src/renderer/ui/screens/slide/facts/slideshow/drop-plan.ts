import { mediaKindOf } from '../../../../../../shared/files/media-kinds';
import { extensionOf } from '../../../../../../shared/files/names/path-names';
import type { DropPlan } from '../../../../kit/drops/register-drop';

/** The first sound becomes the music under the slides: never in the place of other music. */
export function planSlideshowDrop(paths: readonly string[], hasBed: boolean): DropPlan {
  const sounds = paths.filter((path) => mediaKindOf(extensionOf(path)) === 'audio');
  const spare = hasBed ? sounds : sounds.slice(1);
  return {
    paths: paths.filter((path) => !spare.includes(path)),
    refused: spare.map((path) => ({ path, error: 'the slideshow already has audio' })),
  };
}
