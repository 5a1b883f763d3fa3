/*
 * Checks how a library item played on its own becomes a slide, above all which source its play
 * reports draw on. Each case changes the base item and pairs it with a held file or with none.
 */
import { expect, it } from 'vitest';
import type { LibraryMediaItem } from '../session/ports/start';
import { namedFile } from '../testing/preparation';
import { prepareSingleItemSlide } from './single-item';

/**
 * The type 'subscription' isn't one that a slide keeps, so accessType comes out null while the
 * slide still counts as stock.
 */
const item: LibraryMediaItem = {
  fileId: 'film',
  productId: 'stock_film',
  variantId: null,
  title: 'Film',
  mediaType: 'video',
  mediaUrl: 'qxmedia://play/film',
  accessType: 'subscription',
  thumbnailUrl: null,
  musicKey: null,
  serveId: null,
  reportPlayback: false,
  fileDurationSeconds: 90,
};
/**
 * The 100 seconds against the item's 90 show which side a length came from. The product title
 * merely repeats the id, and the report takes the item's 'Film' instead.
 */
const file = namedFile({
  productId: 'film',
  productTitle: 'film',
  filename: 'film.mp4',
  serveId: 'held',
  reportPlayback: 1,
  durationSeconds: 100,
});

it.each([
  ['as its file', {}, file, { serveId: 'held', reportPlayback: true, fileDurationSeconds: 100, reportTitle: 'Film' }],
  [
    'under the grant that it came with',
    { serveId: 'granted' },
    file,
    { serveId: 'granted', reportPlayback: true, fileDurationSeconds: 90, reportTitle: 'Film' },
  ],
  [
    'not at all without either',
    { title: null },
    null,
    { serveId: null, reportPlayback: false, fileDurationSeconds: null, reportTitle: null, title: 'Untitled' },
  ],
  [
    "by its product's name",
    {},
    { ...file, productTitle: 'Harbour', variantTitle: 'Live' },
    { reportTitle: 'Harbour — Live', title: 'Film' },
  ],
])('reports the plays of an item %s', (_way, changes, held, expected) => {
  const slide = prepareSingleItemSlide({ ...item, ...changes }, held, 'CCLI # 1');
  expect(slide).toMatchObject({
    id: 'single_film',
    slideType: 'media',
    accessType: null,
    stock: true,
    vocalGated: true,
    ccliOverlayText: 'CCLI # 1',
    ...expected,
  });
});
