/*
 * Puts a colour, an image or a video into a box of its own at the very back of a container, and
 * hands back one set of controls for all three. The kind of source picks who fills the box;
 * colours and images borrow the controls that do nothing, while a video brings its own. The owner
 * hears of an image's failure only when no further try is left.
 */
import type { ImageFit } from '../../../shared/slides/look/appearance';
import { createSecondTries } from '../media/second-tries';
import { loadPicture } from '../picture-element';
import { type BackdropOwner, type BackdropPicture, type BackdropVideo, createBackdropVideo } from './backdrop-video';

export type PictureSource =
  | { readonly kind: 'color'; readonly colour: string }
  | { readonly kind: 'image'; readonly mediaUrl: string; readonly fit: ImageFit }
  | BackdropVideo;

/** What a picture does that doesn't move, and is there at once. */
export const STILL = { loaded: async () => undefined, play: () => undefined, pause: () => undefined };

/** Draws a picture over the whole container, beneath all that is in it or comes into it. */
export function drawBackdrop(container: HTMLElement, source: PictureSource, owner: BackdropOwner): BackdropPicture {
  const box = document.createElement('div');
  Object.assign(box.style, { position: 'absolute', inset: '0' });
  const picture = drawInto(box, source, owner);
  container.prepend(box);
  return {
    ...picture,
    // The content goes first, so that its loading and timers end before its box leaves the page.
    remove() {
      picture.remove();
      box.remove();
    },
  };
}

function drawInto(box: HTMLElement, source: PictureSource, owner: BackdropOwner): BackdropPicture {
  switch (source.kind) {
    // A colour can't fail or arrive late, so the owner is told nothing of it.
    case 'color':
      box.className = 'playback-background';
      box.style.backgroundColor = source.colour;
      return { ...STILL, remove: () => undefined };
    case 'image':
      return drawImage(box, source, owner);
    case 'video':
      return createBackdropVideo(box, source, owner);
  }
}

function drawImage(
  box: HTMLElement,
  { mediaUrl, fit }: { readonly mediaUrl: string; readonly fit: ImageFit },
  { log, name, facts, onShown, onFailed }: BackdropOwner,
): BackdropPicture {
  const removed = new AbortController();
  const secondTries = createSecondTries();
  let tryingAgain: ReturnType<typeof setTimeout>;
  const { image, loaded } = loadPicture(mediaUrl, fit, {
    signal: removed.signal,
    onShown,
    onFailed() {
      // An image has no media error or playing position, so it gives empty ones. A number is the
      // wait before the next try; null means giving up, and only then are the log and the owner
      // told.
      const waitMs = secondTries.afterFailure({ error: null, currentTime: 0 });
      if (waitMs !== null) {
        tryingAgain = setTimeout(() => {
          // Setting the source again starts a new load, even with the same address.
          image.src = mediaUrl;
        }, waitMs);
        return;
      }
      log.warn(`${name}.image-failed`, facts);
      onFailed?.();
    },
  });
  image.className = 'audio-background-media';
  box.append(image);
  return {
    ...STILL,
    // The decoding fails with the picture, and also once it has no source any more.
    loaded: () => loaded.then(() => image.decode()).catch(() => undefined),
    // A try still waiting would otherwise give the source back to an image that has been taken
    // away.
    remove() {
      removed.abort();
      clearTimeout(tryingAgain);
      image.removeAttribute('src');
    },
  };
}
