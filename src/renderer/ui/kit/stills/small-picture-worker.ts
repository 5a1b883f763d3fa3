import { backgroundStillSize } from '../../../../shared/songs/look/background-still';

/** Answers a picture's small one as a `data:` address, or null for one that can't be drawn to its last row. */
export type SmallPicture = string | null;

const QUALITY = 0.85;
/** Twice what is made of it. A JPEG comes so in half the time; others come as large as they are. */
const DECODED_WIDTH = 1920;

/** The middle of one that moves: many begin and end with nothing. */
async function draw(file: Blob): Promise<Blob> {
  const decoder = new ImageDecoder({
    data: file.stream(),
    type: file.type,
    desiredWidth: DECODED_WIDTH,
    desiredHeight: DECODED_WIDTH,
  });
  await decoder.completed;
  const frames = decoder.tracks.selectedTrack?.frameCount ?? 1;
  const { image } = await decoder.decode({ frameIndex: Math.floor(frames / 2) });
  const natural = { width: image.displayWidth, height: image.displayHeight };
  const { width, height } = backgroundStillSize(natural) ?? natural;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (context) context.imageSmoothingQuality = 'high';
  context?.drawImage(image, 0, 0, width, height);
  // Unlike a JPEG, it keeps what is transparent.
  return canvas.convertToBlob({ type: 'image/webp', quality: QUALITY });
}

addEventListener('message', async ({ data }: MessageEvent<Blob>) => {
  const small = await draw(data).catch(() => null);
  const reader = new FileReader();
  reader.onload = () => postMessage(reader.result);
  if (small) reader.readAsDataURL(small);
  else postMessage(null);
});
