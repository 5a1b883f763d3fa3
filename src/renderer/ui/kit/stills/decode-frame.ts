import type { StillSize } from '../../../../shared/songs/look/background-still';

/** What a still is taken of, and how. */
export interface FrameRequest {
  readonly url: string;
  /** Null for a film without a picture. */
  readonly sizeOf: (film: StillSize) => StillSize | null;
  /** By the film's length, where it is known. */
  readonly secondOf: (lengthSec: number | null) => number;
}

export interface DecodedFrame {
  /** A JPEG as `data:` address. */
  readonly image: string;
  readonly lengthSec: number | null;
}

const TIMEOUT_MS = 15_000;
const QUALITY = 0.85;

/** One frame of a film on this computer; its decoder and its file are let go at once. Fails when there is no picture. */
export async function decodeFrame({ url, sizeOf, secondOf }: FrameRequest): Promise<DecodedFrame> {
  const film = document.createElement('video');
  Object.assign(film, { preload: 'auto', muted: true, playsInline: true, disablePictureInPicture: true });
  const gaveUp = new AbortController();
  const timer = setTimeout(() => gaveUp.abort(new Error('No frame came in time')), TIMEOUT_MS);
  try {
    const loaded = heard(film, 'loadedmetadata', gaveUp.signal);
    film.src = url;
    await loaded;
    const lengthSec = lengthOf(film);
    const second = secondOf(lengthSec);
    if (second > 0) {
      const there = heard(film, 'seeked', gaveUp.signal);
      film.currentTime = second;
      await there;
    }
    await presentedFrame(film, gaveUp.signal);
    return { image: draw(film, sizeOf), lengthSec };
  } finally {
    clearTimeout(timer);
    letGo(film);
  }
}

export const lengthOf = ({ duration }: HTMLMediaElement): number | null =>
  Number.isFinite(duration) && duration > 0 ? duration : null;

/** Fails with the element, or with the signal. */
export function heard(element: HTMLMediaElement, event: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    element.addEventListener(event, () => resolve(), { once: true });
    element.addEventListener('error', () => reject(new Error('The file could not be played')), { once: true });
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
}

/** A film that is shown nowhere presents frames only while it plays. */
async function presentedFrame(film: HTMLVideoElement, signal: AbortSignal): Promise<void> {
  const presented = new Promise<void>((resolve, reject) => {
    film.requestVideoFrameCallback(() => resolve());
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
  await Promise.all([film.play(), presented]);
}

function draw(film: HTMLVideoElement, sizeOf: FrameRequest['sizeOf']): string {
  const size = sizeOf({ width: film.videoWidth, height: film.videoHeight });
  const canvas = document.createElement('canvas');
  const surface = canvas.getContext('2d');
  if (!size || !surface) throw new Error('The film has no picture');
  Object.assign(canvas, size);
  surface.drawImage(film, 0, 0, size.width, size.height);
  return canvas.toDataURL('image/jpeg', QUALITY);
}

export function letGo(element: HTMLMediaElement): void {
  element.pause();
  element.removeAttribute('src');
  element.load();
}
