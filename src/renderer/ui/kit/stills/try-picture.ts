import type { SmallPicture } from './small-picture-worker';
import workerUrl from './small-picture-worker?worker&url';
import { TIMEOUT_MS, type TriedFile } from './try-media';

/** To its last row: half a picture loads, too. What was made of it is small enough to be drawn many times over. */
export async function tryPicture(url: string): Promise<TriedFile> {
  const answer = await fetch(url, { signal: AbortSignal.timeout(TIMEOUT_MS) });
  if (!answer.ok) throw new Error('The picture could not be read');
  const image = await smallPictureOf(await answer.blob());
  return { image, lengthSec: null, played: { picture: image !== null, sound: false } };
}

/** A camera's takes a second or more, in which the page would stand still. Its bytes in memory go with the thread. */
async function smallPictureOf(file: Blob): Promise<SmallPicture> {
  const worker = new Worker(workerUrl, { type: 'module' });
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<SmallPicture>) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message || 'The picture could not be made small'));
      worker.postMessage(file);
    });
  } finally {
    worker.terminate();
  }
}
