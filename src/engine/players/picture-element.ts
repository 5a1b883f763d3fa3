import type { ImageFit } from '../../shared/slides/look/appearance';
import type { PlayerEvents } from './protocol';

export interface PictureListener {
  /** Whoever removes the picture aborts it: nothing is told any more. */
  readonly signal: AbortSignal;
  onShown(size: PlayerEvents['firstFrame'][0]): void;
  onFailed(): void;
}

export interface LoadedPicture {
  readonly image: HTMLImageElement;
  /** Settles once it can be seen, has failed, or was removed. */
  readonly loaded: Promise<void>;
  isShown(): boolean;
}

/** Loads a picture to fill its box; one that can't be displayed leaves the box empty. */
export function loadPicture(url: string, fit: ImageFit, { signal, onShown, onFailed }: PictureListener): LoadedPicture {
  const image = new Image();
  // Asks for the picture in the same frame as the rest of its slide, however large it is.
  image.decoding = 'sync';
  // The browser would draw it in parts as it comes, each time from its beginning.
  Object.assign(image.style, { width: '100%', height: '100%', objectFit: fit, visibility: 'hidden' });
  const isShown = () => image.style.visibility === '';

  const loaded = new Promise<void>((resolve) => {
    function show() {
      if (signal.aborted) return;
      image.style.visibility = '';
      onShown({ width: image.naturalWidth, height: image.naturalHeight });
      resolve();
    }
    function take() {
      const isSmaller = image.src.startsWith('blob:');
      if (isSmaller) URL.revokeObjectURL(image.src);
      if (isSmaller || image.naturalWidth * image.naturalHeight <= MOST_PIXELS) return show();
      screenSized(image, signal).then((address) => {
        image.src = address;
      }, show);
    }
    function fail() {
      // The browser would draw its sign of a broken picture.
      image.style.visibility = 'hidden';
      onFailed();
      resolve();
    }
    image.addEventListener('load', take, { signal });
    image.addEventListener('error', fail, { signal });
    signal.addEventListener('abort', () => resolve());
  });
  image.src = url;
  return { image, loaded, isShown };
}

/**
 * The browser keeps some 100 MB of pictures decoded. Of larger ones, the next has no room beside the one on air: it would
 * begin anew as that is shown, and the page stand still for a second or more.
 */
const MOST_PIXELS = 12_500_000;
const QUALITY = 0.95;

/** The same picture as it fills the screen, however it is fitted there. Made beside the page, which plays on meanwhile. */
async function screenSized({ src, naturalWidth, naturalHeight }: HTMLImageElement, signal: AbortSignal) {
  const filling = Math.max(screen.width / naturalWidth, screen.height / naturalHeight) * devicePixelRatio;
  const scale = Math.min(1, filling);
  const { headers, body } = await fetch(src, { signal });
  const decoder = new ImageDecoder({
    data: body ?? new ArrayBuffer(),
    type: headers.get('content-type') ?? '',
    // It takes the next smaller size that costs it little.
    desiredWidth: Math.round(naturalWidth * scale * 2),
    desiredHeight: Math.round(naturalHeight * scale * 2),
  });
  const { image } = await decoder.decode();
  const canvas = new OffscreenCanvas(Math.round(naturalWidth * scale), Math.round(naturalHeight * scale));
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  image.close();
  decoder.close();
  const smaller = await canvas.convertToBlob({ type: 'image/webp', quality: QUALITY });
  signal.throwIfAborted();
  return URL.createObjectURL(smaller);
}
