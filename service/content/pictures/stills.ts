/// <reference path="../../assets.d.ts" />
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import dawn from '../../pages/dawn.svg?raw';
import arches from './backgrounds/arches.svg?raw';
import autumn from './backgrounds/autumn.svg?raw';
import blossom from './backgrounds/blossom.svg?raw';
import candles from './backgrounds/candles.svg?raw';
import currents from './backgrounds/currents.svg?raw';
import easter from './backgrounds/easter.svg?raw';
import harvest from './backgrounds/harvest.svg?raw';
import lighthouse from './backgrounds/lighthouse.svg?raw';
import meadow from './backgrounds/meadow.svg?raw';
import quiet from './backgrounds/quiet.svg?raw';
import snow from './backgrounds/snow.svg?raw';
import star from './backgrounds/star.svg?raw';
import { drawInPage } from './browser';
import { withFigures } from './figures';

/** Every drawing by its name. */
export const DRAWINGS = {
  arches,
  autumn,
  blossom,
  candles,
  currents,
  dawn,
  easter,
  harvest,
  lighthouse,
  meadow,
  quiet,
  snow,
  star,
  'countdown-5': withFigures(currents, '5:00'),
  'countdown-1': withFigures(currents, '1:00'),
};

export type Drawing = keyof typeof DRAWINGS;

/** Full size for the projector, small for lists. */
export const SIZES = { full: 1920, small: 640 };

/**
 * The same pattern is written out again in drawStills, so the two must change together.
 */
export const stillName = (name: Drawing, size: keyof typeof SIZES): string => `${name}-${size}.jpg`;

/** Draws all of them into a folder, in both sizes. */
export async function drawStills(folder: string, signal: AbortSignal): Promise<void> {
  await mkdir(folder, { recursive: true });
  // Each drawing gives its full size and then its small one: arches-full.jpg, arches-small.jpg,
  // autumn-full.jpg and so on.
  const wanted = Object.entries(DRAWINGS).flatMap(([name, drawing]) =>
    Object.entries(SIZES).map(([size, width]) => ({ file: `${name}-${size}.jpg`, drawing, width })),
  );
  const files = wanted.map(({ file }) => file);
  // A piece arrives without a name and takes the next one from the list, so pictures must come
  // back in the order of wanted.
  await drawInPage(draw, wanted, (piece) => writeFile(join(folder, files.shift() ?? ''), piece), signal);
}

/** Runs in the page. */
async function draw(pictures: readonly { drawing: string; width: number }[]): Promise<void> {
  for (const { drawing, width } of pictures) {
    const svg = new DOMParser().parseFromString(drawing, 'image/svg+xml').documentElement;
    const height = (width * 9) / 16;
    // The size goes on the drawing itself, because drawImage below gets no size and doesn't scale.
    // A width of 640 gives a height of 360, the same as the canvas.
    svg.setAttribute('width', `${width}`);
    svg.setAttribute('height', `${height}`);
    const image = new Image();
    // Encoding is needed because a bare # in the drawing, as in a colour, would end the data URL
    // there.
    image.src = `data:image/svg+xml,${encodeURIComponent(svg.outerHTML)}`;
    // An image that hasn't loaded yet would leave the canvas blank.
    await image.decode();
    const canvas = new OffscreenCanvas(width, height);
    canvas.getContext('2d')?.drawImage(image, 0, 0);
    // Waiting for each answer before the next drawing keeps the pieces in order, which their names
    // depend on.
    await fetch('/', { method: 'POST', body: await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.86 }) });
  }
}
