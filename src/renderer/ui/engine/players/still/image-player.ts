import { resolveImageFit } from '../../../../../shared/slides/look/appearance';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createStillPlayer } from './still-player';

/** Shows a picture. One that doesn't load is told as an error, and its time runs on so that the service can move past. */
export function createImagePlayer({ container, log }: Pick<PlayerContext, 'container' | 'log'>): SlidePlayer {
  return createStillPlayer('ImagePlayer', (slide, emit) => {
    const fit = resolveImageFit(slide.imageFit);
    const image = document.createElement('img');
    image.className = 'playback-image';
    image.alt = slide.title;
    // Asks for the picture in the same frame as the rest of its slide, however large it is.
    image.decoding = 'sync';
    Object.assign(image.style, { width: '100%', height: '100%', objectFit: fit });

    const removed = new AbortController();
    const { signal } = removed;
    const loaded = new Promise<void>((resolve) => {
      image.addEventListener(
        'load',
        () => {
          emit('firstFrame', { width: image.naturalWidth, height: image.naturalHeight });
          resolve();
        },
        { signal },
      );
      image.addEventListener(
        'error',
        () => {
          // The browser would draw its sign of a broken picture.
          image.style.visibility = 'hidden';
          emit('error', 'This image could not be displayed.');
          log.warn('engine.image.load-failed', { slideId: slide.id, fit });
          resolve();
        },
        { signal },
      );
      signal.addEventListener('abort', () => resolve());
    });
    image.src = slide.mediaUrl ?? '';
    container.append(image);
    return {
      loaded,
      remove() {
        removed.abort();
        image.remove();
      },
    };
  });
}
