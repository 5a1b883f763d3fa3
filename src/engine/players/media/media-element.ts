import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { setMediaSource } from '../../media/media-source';

/** An element that never answers holds nobody up for longer. */
const ANSWER_WITHIN_MS = 5000;

/** Has an element load a slide's media, to play it when told; a picture fills its slot, whole. */
export function loadMedia(
  element: HTMLMediaElement,
  { mediaUrl }: Pick<PreparedSlide, 'mediaUrl'>,
  poster: string | null = null,
): void {
  element.preload = 'auto';
  if (element instanceof HTMLVideoElement) {
    element.className = 'engine-video';
    element.playsInline = true;
    if (poster) element.poster = poster;
    // Two laps lie over each other in one slot.
    const place = { position: 'absolute', inset: '0', width: '100%', height: '100%' };
    Object.assign(element.style, place, { objectFit: 'contain', pointerEvents: 'none' });
  }
  setMediaSource(element, mediaUrl);
}

/**
 * Whether there is something to see, once the metadata is there. The browser plays a film whose picture it can't decode
 * as a sound, and says nothing.
 */
export function hasPicture(element: HTMLMediaElement): element is HTMLVideoElement {
  return element instanceof HTMLVideoElement && element.videoWidth > 0;
}

/** Whether it would have to wait for data if it played now. */
export function isBuffering({ readyState }: HTMLMediaElement): boolean {
  return readyState < HTMLMediaElement.HAVE_FUTURE_DATA;
}

/** Waits for the first of the element's events, or until it has failed or was let go. */
export function answerOf(element: HTMLMediaElement, ...names: readonly string[]): Promise<void> {
  return new Promise((resolve) => {
    const answered = new AbortController();
    const timer = setTimeout(answer, ANSWER_WITHIN_MS);
    for (const name of ['error', 'emptied', ...names]) {
      element.addEventListener(name, answer, { signal: answered.signal });
    }

    function answer() {
      clearTimeout(timer);
      answered.abort();
      resolve();
    }
  });
}

/** Settles once the element could play without waiting for data. */
export async function readyToPlay(element: HTMLMediaElement): Promise<void> {
  if (isBuffering(element)) await answerOf(element, 'canplay');
}

/**
 * Asks an element to play. Answers why it was refused; null once it plays, and also when it was paused or moved to other
 * media meanwhile, or can't play its media, which it has said itself.
 */
export async function refusedPlay(element: HTMLMediaElement): Promise<Error | null> {
  try {
    await element.play();
  } catch (failure) {
    if (failure instanceof Error && failure.name !== 'AbortError' && !element.error) return failure;
  }
  return null;
}
