import { resolveImageFit } from '../../../shared/slides/look/appearance';
import { loadPicture } from '../picture-element';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createStillPlayer } from './still-player';

/** Shows a picture. One that doesn't load is told as an error, and its time runs on so that the service can move past. */
export function createImagePlayer({ container, log }: Pick<PlayerContext, 'container' | 'log'>): SlidePlayer {
  return createStillPlayer('ImagePlayer', (slide, emit) => {
    const fit = resolveImageFit(slide.imageFit);
    const removed = new AbortController();
    const { signal } = removed;
    const { image, loaded, isShown } = loadPicture(slide.mediaUrl ?? '', fit, {
      signal,
      onShown: (size) => emit('firstFrame', size),
      onFailed() {
        emit('error', 'This image could not be displayed.');
        log.warn('engine.image.load-failed', { slideId: slide.id, fit });
      },
    });
    image.className = 'playback-image';
    image.alt = slide.title;
    container.append(image);
    return {
      loaded,
      async decoded() {
        // A picture that is slow to come is shown late; one that is there must not hold up the frames of its own fade.
        if (isShown()) await image.decode().catch(() => undefined);
      },
      remove() {
        removed.abort();
        image.remove();
      },
    };
  });
}
