import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { setMediaSource } from '../../media/media-source';

export type MediaElementKind = 'video' | 'audio';

/** An element that loads a slide's media and plays it when told; a picture fills its slot, whole. */
export function createMediaElement(kind: MediaElementKind, slide: PreparedSlide, poster: string | null) {
  const element = document.createElement(kind);
  element.preload = 'auto';
  if (element instanceof HTMLVideoElement) {
    element.className = 'engine-video';
    element.playsInline = true;
    if (poster) element.poster = poster;
    // Two laps lie over each other in one slot.
    const place = { position: 'absolute', inset: '0', width: '100%', height: '100%' };
    Object.assign(element.style, place, { objectFit: 'contain', pointerEvents: 'none' });
  }
  setMediaSource(element, slide.mediaUrl);
  return element;
}

/** Lets go of what the browser holds for an element: it allows a page only so many, and clears them up late. */
export function releaseMediaElement(element: HTMLMediaElement): void {
  element.remove();
  element.removeAttribute('src');
  element.load();
}
