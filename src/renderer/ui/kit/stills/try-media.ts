import type { Played } from '../../../../shared/files/playback-fault';

/** What came of a file when this window tried it. */
export interface TriedFile {
  /** A frame of a film, or a picture made small, as a `data:` address. */
  readonly image: string | null;
  /** Null where the file tells none. */
  readonly lengthSec: number | null;
  readonly played: Played;
}

/** A disk that doesn't answer is no fault of the file's. */
export const TIMEOUT_MS = 15_000;

/** Opens a film or a sound for as long as it is used; nothing comes of one that can't be played. Fails without an answer. */
export async function tryMedia<Element extends HTMLMediaElement>(
  element: Element,
  url: string,
  use: (opened: Element, signal: AbortSignal) => Promise<Omit<TriedFile, 'lengthSec'>>,
): Promise<TriedFile> {
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  try {
    const loaded = heard(element, 'loadedmetadata', signal);
    element.src = url;
    await loaded;
    return { ...(await use(element, signal)), lengthSec: lengthOf(element) };
  } catch (failure) {
    const { error } = element;
    if (!error || error.code === MediaError.MEDIA_ERR_NETWORK) throw failure;
    return { image: null, lengthSec: null, played: { picture: false, sound: false } };
  } finally {
    letGo(element);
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

/** Its decoder and its file are free at once. */
function letGo(element: HTMLMediaElement): void {
  element.pause();
  element.removeAttribute('src');
  element.load();
}

export function trySound(url: string): Promise<TriedFile> {
  const sound = Object.assign(new Audio(), { preload: 'metadata', muted: true });
  return tryMedia(sound, url, async () => ({ image: null, played: { picture: false, sound: true } }));
}
