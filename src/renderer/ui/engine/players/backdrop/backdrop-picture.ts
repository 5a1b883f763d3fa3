/*
 * Puts a box at the bottom of a container and fills it with a colour, an image or a video.
 * Whatever the source, the caller gets the same handle to play, pause and remove it. A video
 * brings its own handle, while a colour and an image have nothing to play. An image tells its
 * owner when it has loaded or failed; a plain colour reports neither from here.
 */
import type { ImageFit } from '../../../../../shared/slides/appearance';
import { type BackdropOwner, type BackdropPicture, type BackdropVideo, createBackdropVideo } from './backdrop-video';

export type PictureSource =
  | { readonly kind: 'color'; readonly colour: string }
  | { readonly kind: 'image'; readonly mediaUrl: string; readonly fit: ImageFit }
  | BackdropVideo;

/** Draws a picture over the whole container, beneath all that is in it or comes into it. */
export function drawBackdrop(container: HTMLElement, source: PictureSource, owner: BackdropOwner): BackdropPicture {
  const box = document.createElement('div');
  Object.assign(box.style, { position: 'absolute', inset: '0' });
  container.prepend(box);
  if (source.kind === 'video') {
    const video = createBackdropVideo(box, source, owner);
    return {
      ...video,
      // Replaces the video's own `remove` from the spread, so that the box goes too, after the
      // video.
      remove() {
        video.remove();
        box.remove();
      },
    };
  }

  const removed = new AbortController();
  if (source.kind === 'image') {
    box.append(createImage(source, owner, removed.signal));
  } else {
    box.className = 'playback-background';
    box.style.backgroundColor = source.colour;
  }
  return {
    play: () => undefined,
    pause: () => undefined,
    remove() {
      // Takes the image's listeners away first: a load or an error that comes after the removal no
      // longer reaches the owner.
      removed.abort();
      box.remove();
    },
  };
}

function createImage(
  { mediaUrl, fit }: { readonly mediaUrl: string; readonly fit: ImageFit },
  { log, name, facts, onShown, onFailed }: BackdropOwner,
  signal: AbortSignal,
): HTMLImageElement {
  const image = new Image();
  image.className = 'audio-background-media';
  // Asks for the picture to be decoded together with the content it is presented with, so that it
  // doesn't turn up a frame later.
  image.decoding = 'sync';
  Object.assign(image.style, { width: '100%', height: '100%', objectFit: fit });
  image.addEventListener('load', () => onShown({ width: image.naturalWidth, height: image.naturalHeight }), { signal });
  image.addEventListener(
    'error',
    () => {
      log.warn(`${name}.image-failed`, facts);
      onFailed();
    },
    { signal },
  );
  image.src = mediaUrl;
  return image;
}
