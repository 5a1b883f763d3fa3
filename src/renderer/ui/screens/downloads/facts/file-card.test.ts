/*
 * Tests the rules that decide what a file's card can do: what it previews, when it is shown by a
 * plain title, and whether it plays or joins a playlist. Each case starts from an example row and
 * overrides just the fields that its rule looks at.
 */
import { expect, it } from 'vitest';
import { allDownloads } from '../../../window/downloads/testing/downloaded-file';
import { held, song, stems, stock, upload } from '../testing/example-downloads';
import { canJoinPlaylist, facesOf, isPlayable, previewOf } from './file-card';
import { heldItems } from './held-item';

const clip = { preview_endpoint: '/clip' };

// The store's film without an endpoint gives null even though it has landed: the whole file is
// held back for that origin. The stock film has no clip, so its local file stands in, but not
// before it is completed.
it.each([
  ['a film of the store by its clip', held('a', clip), 'store', { fileId: 'a', local: null, endpoint: '/clip' }],
  [
    'the kept clip, which the service’s can replace',
    held('a', { ...clip, preview_local_path: '/kept' }),
    'store',
    { fileId: 'a', local: 'file:///kept', endpoint: '/clip' },
  ],
  ['never the whole of what the store sells', held('a'), 'store', null],
  [
    'the whole of a stock film',
    stock('a', 'films'),
    'stock',
    { fileId: 'stock_a', local: 'file:///downloads/stock_a', endpoint: null },
  ],
  ['nothing of a stock film on its way', stock('a', 'films', { status: 'downloading' }), 'stock', null],
  ['no document', held('a', { ...clip, media_type: 'document', extension: 'pdf' }), 'store', null],
] as const)('previews %s', (_, file, origin, source) => expect(previewOf(file, origin)).toEqual(source));

it('shows a file without words by what it is to the operator', () => {
  // Flattens each face to its title and whether it is deleted alone, so an empty list means that
  // no file got one.
  const faces = (...completed: Parameters<typeof allDownloads>[0]['completed'] & object) =>
    [...heldItems(allDownloads({ completed }), new Map()).values()].flatMap((item) =>
      [...facesOf(item).values()].map(({ title, isDeletedAlone }) => `${title} ${isDeletedAlone}`),
    );
  const version = { product_id: 'p', variant_id: 'v', variant_title: 'Dawn' };
  expect(faces(held('a', version))).toEqual(['Dawn false']);
  // Two files of one version make one item, and a title shared by both couldn't tell them apart.
  expect(faces(held('a', version), held('b', version))).toEqual([]);
  expect(faces(held('a', { ...version, needs_refresh: 1 }))).toEqual([]);
  expect(faces(stock('Sea', 'films', { media_type: 'image' }))).toEqual(['Sea false']);
  // Uploads are exempt from the limit of one file; the second is missing because it is a document.
  expect(faces(upload('a.mp4'), upload('b.pdf', { media_type: 'document' }))).toEqual(['a.mp4 true']);
});

it('plays and adds what can be', () => {
  const picture = { media_type: 'image', extension: 'jpg' };
  const files = [
    held('a'),
    held('a', { status: 'downloading' }),
    held('a', { content_removed_at: 1 }),
    song('a'),
    stems('a'),
  ];
  expect(files.map(isPlayable)).toEqual([true, false, false, false, false]);
  // The failed picture can't join, while the film that is still downloading can.
  expect([held('a', picture), held('a', { ...picture, status: 'failed' }), ...files].map(canJoinPlaylist)).toEqual([
    ...[true, false],
    ...[true, true, true, false, false],
  ]);
});
