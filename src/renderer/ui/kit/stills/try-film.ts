import type { StillSize } from '../../../../shared/songs/look/background-still';
import { heard, lengthOf, type TriedFile, tryMedia } from './try-media';

declare global {
  interface HTMLMediaElement {
    captureStream(): MediaStream;
    readonly webkitAudioDecodedByteCount: number;
  }
}

/** Which frame is taken of a film, and how large. */
export interface FrameChoice {
  /** Null for a film without a picture. */
  readonly sizeOf: (film: StillSize) => StillSize | null;
  /** By the film's length, where it is known. */
  readonly secondOf: (lengthSec: number | null) => number;
}

const QUALITY = 0.85;

/** Takes one frame of a film on this computer, where it has a picture that can be shown here. */
export function tryFilm(url: string, { sizeOf, secondOf }: FrameChoice): Promise<TriedFile> {
  const element = document.createElement('video');
  Object.assign(element, { preload: 'auto', muted: true, playsInline: true, disablePictureInPicture: true });
  return tryMedia(element, url, async (film, signal) => {
    const size = sizeOf({ width: film.videoWidth, height: film.videoHeight });
    // The browser plays a film whose picture it can't decode as a sound, and says nothing.
    if (!size) return { image: null, played: { picture: false, sound: await hasSound(film, signal) } };
    const second = secondOf(lengthOf(film));
    if (second > 0) {
      const there = heard(film, 'seeked', signal);
      film.currentTime = second;
      await there;
    }
    await presentedFrame(film, signal);
    return { image: draw(film, size), played: { picture: true, sound: await hasSound(film, signal) } };
  });
}

/** Sound is decoded before the first frame; this is for a busy computer. */
const LISTEN_SEC = 1;

/** Of several sound tracks the browser plays the first alone, and in silence where it can't decode that. */
async function hasSound(film: HTMLVideoElement, signal: AbortSignal): Promise<boolean> {
  if (film.captureStream().getAudioTracks().length === 0) return false;
  await film.play();
  const endSec = film.currentTime + LISTEN_SEC;
  while (film.webkitAudioDecodedByteCount === 0 && film.currentTime < endSec && !film.ended) {
    await heard(film, 'timeupdate', signal);
  }
  return film.webkitAudioDecodedByteCount > 0;
}

/** A film that is shown nowhere presents frames only while it plays. */
async function presentedFrame(film: HTMLVideoElement, signal: AbortSignal): Promise<void> {
  const presented = new Promise<void>((resolve, reject) => {
    film.requestVideoFrameCallback(() => resolve());
    film.addEventListener('error', () => reject(film.error), { once: true });
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
  await Promise.all([film.play(), presented]);
}

function draw(film: HTMLVideoElement, size: StillSize): string {
  const canvas = Object.assign(document.createElement('canvas'), size);
  canvas.getContext('2d')?.drawImage(film, 0, 0, size.width, size.height);
  return canvas.toDataURL('image/jpeg', QUALITY);
}
