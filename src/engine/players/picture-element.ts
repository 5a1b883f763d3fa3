import type { ImageFit } from '../../shared/slides/look/appearance';
import type { PlayerEvents } from './protocol';

export interface PictureListener {
  /** Whoever removes the picture aborts it: nothing is told any more. */
  readonly signal: AbortSignal;
  onShown(size: PlayerEvents['firstFrame'][0]): void;
  onFailed(): void;
}

/** Loads a picture to fill its box; one that can't be displayed leaves the box empty. */
export function loadPicture(url: string, fit: ImageFit, { signal, onShown, onFailed }: PictureListener) {
  const image = new Image();
  // Asks for the picture in the same frame as the rest of its slide, however large it is.
  image.decoding = 'sync';
  Object.assign(image.style, { width: '100%', height: '100%', objectFit: fit });
  image.addEventListener(
    'load',
    () => {
      image.style.visibility = '';
      onShown({ width: image.naturalWidth, height: image.naturalHeight });
    },
    { signal },
  );
  image.addEventListener(
    'error',
    () => {
      // The browser would draw its sign of a broken picture.
      image.style.visibility = 'hidden';
      onFailed();
    },
    { signal },
  );
  image.src = url;
  return image;
}
