/*
 * Tests how rows from the download buckets become items, and the facts and lines read from them.
 * Most cases go through itemsOf, which groups the rows with their decorations just as heldItems
 * does for the screen. The last test covers keepSame, which lets unchanged items keep their
 * identity between two readings.
 */
import { expect, it } from 'vitest';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { allDownloads } from '../../../window/downloads/testing/downloaded-file';
import { decoration, held, song, stems, stock, upload } from '../testing/example-downloads';
import { allFilesOf, type HeldItem, hasReplacement, heldItems, isArriving, landedAt, lastUsedAt } from './held-item';
import { arrangementsLine, itemLine, storageLine } from './item-words';
import { keepSame } from './keep-same';

type Buckets = Parameters<typeof allDownloads>[0];

/**
 * Each told pair is a file id and its facts; the id serves both as the key of the map and in the
 * decoration itself.
 */
const itemsOf = (buckets: Buckets, ...told: Parameters<typeof decoration>[]): readonly HeldItem[] => [
  ...heldItems(allDownloads(buckets), new Map(told.map(([id, facts]) => [id, decoration(id, facts)]))).values(),
];
/**
 * Writes an item as its key and the number of files held, so "a:night 2" is one version with two
 * files. Files still coming aren't counted.
 */
const keysOf = (buckets: Buckets) => itemsOf(buckets).map(({ key, files }) => `${key} ${files.length}`);

// In the fourth-last to last rows the copies matter: held_copy or needs_refresh keeps a file
// listed while it downloads, whereas the paused one without either has nothing to show. In the
// song case, a's playing video hides its package, leaving one file; b's video is superseded, so it
// no longer hides anything and both count.
it.each<[string, Buckets, string[]]>([
  ['a version with all its files', { completed: [song('a'), stems('a')] }, ['a:night 2']],
  [
    'versions apart',
    { completed: [song('a'), song('a', { file_id: 'x', variant_id: 'dawn' })] },
    ['a:night 1', 'a:dawn 1'],
  ],
  ['a product without versions', { completed: [held('a', { variant_id: '' })] }, ['a 1']],
  ['the media of a playlist', { completed: [upload('a'), upload('b')] }, ['playlist:carols 2']],
  ['no item of which nothing has landed', { pending: [held('a', { status: 'pending' })], failed: [held('b')] }, []],
  [
    'a file that is fetched again, by its old copy',
    { downloading: [held('a', { held_copy: true }), held('b', { needs_refresh: 1 })], paused: [held('c')] },
    ['a 1', 'b 1'],
  ],
  [
    'a song by its video while that plays, and by its package then',
    {
      completed: [
        held('video', { product_id: 'a', variant_id: 'night' }),
        song('a'),
        held('old', { product_id: 'b', variant_id: 'night', superseded_at: 1 }),
        song('b'),
      ],
    },
    ['a:night 1', 'b:night 2'],
  ],
])('lists %s', (_, buckets, keys) => expect(keysOf(buckets)).toEqual(keys));

// Without a version the product's name stands alone, and without a told playlist the title is the
// bare "User media".
it('names an item after its product and version, or its playlist', () => {
  const titles = (files: readonly DownloadedFile[], ...told: Parameters<typeof decoration>[]) =>
    itemsOf({ completed: files }, ...told).map(({ title }) => title);
  expect(titles([held('a', { product_title: null }), song('Light', { variant_title: 'Dawn' })])).toEqual([
    'Unknown Product',
    'Light - Dawn',
  ]);
  expect(titles([upload('a')], ['a', { playlistTitle: 'Carols' }])).toEqual(['User media for Carols']);
  expect(titles([upload('a')])).toEqual(['User media']);
});

// The path with a space and a hash shows that it is escaped: an unescaped hash would cut the
// address short.
it('draws a kept picture before one of the network, and a stock file’s own first', () => {
  const remote = { thumbnailUrl: 'https://cover' };
  const [a, b, c] = itemsOf(
    { completed: [held('a'), held('b'), stock('c', 'films', { preview_image_path: '/own' })] },
    ['a', { ...remote, thumbnailLocal: '/kept #1' }],
    ['b', remote],
    ['stock_c', remote],
  );
  expect([a, b, c].map((item) => item?.picture)).toEqual(['file:///kept%20%231', 'https://cover', 'file:///own']);
});

it('knows what is arriving, replaced and used, also of files that never came', () => {
  // Created at 9, before the other two at 10, so it leads the list although it hasn't landed. The
  // tie at 10 is settled by name.
  const coming = held('b', { product_id: 'a', status: 'paused', created_at: 9 });
  const [item] = itemsOf({
    completed: [
      held('a', { last_used_at: 50, created_at: 10 }),
      held('c', { product_id: 'a', completed_at: 2000, needs_refresh: 1, created_at: 10 }),
    ],
    paused: [coming],
  });
  if (!item) throw new Error('nothing is listed');
  expect(allFilesOf(item).map(({ file_id }) => file_id)).toEqual(['b', 'a', 'c']);
  // The landing time is the latest among the held files, here 2000 from c; the last use of 50
  // comes from a, as unused files count as 0.
  expect([isArriving(item), hasReplacement(item), landedAt(item), lastUsedAt(item)]).toEqual([true, true, 2000, 50]);
  // A failed file still belongs to the item but is no longer in flight.
  expect(isArriving({ ...item, coming: [{ ...coming, status: 'failed' }] })).toBe(false);
  // Withdrawn content outweighs needs_refresh, so no replacement is offered.
  const [withdrawn] = itemsOf({ completed: [held('a', { needs_refresh: 1, content_removed_at: 1 })] });
  expect(withdrawn && hasReplacement(withdrawn)).toBe(false);
});

it('tells in a line how much it takes, its key, and when it was used', () => {
  // Noon in local time, so going back 24 hours lands well inside the day before in whatever zone
  // the test runs.
  const now = new Date(2027, 0, 10, 12).getTime() / 1000;
  const yesterday = now - 86_400;
  const lineOf = (...completed: readonly DownloadedFile[]) =>
    itemsOf({ completed }, ['a', { musicKey: 'G' }]).map((item) => itemLine(item, now));
  // The sizes add up, 10 MB and 2.4 MB, and one used file or one told key is enough for the whole
  // item.
  expect(lineOf(held('a'), held('b', { product_id: 'a', file_size: 2.4e6, last_used_at: yesterday }))).toEqual([
    '2 files - 12.4 MB · Key: G · Last used yesterday',
  ]);
  // A single file goes without a count, and the key is left out because it was told for a, not b.
  expect(lineOf(held('b'))).toEqual(['10 MB']);
  expect([storageLine([]), storageLine([held('a')])]).toEqual(['No files downloaded', '1 file - 10 MB used']);

  const used = { name: 'Morning', lastUsedAt: 1 } as const;
  // The cast lets a case give just the arrangements, without the other fields of the type.
  const line = (arrangements: readonly object[], usedAt: number | null) =>
    arrangementsLine({ arrangements } as Parameters<typeof arrangementsLine>[0], usedAt, now);
  expect(line([used, used], yesterday)).toEqual({ words: '2 arrangements · Last used yesterday', name: 'Morning' });
  // The arrangement was used but no time is given for the song, so the words stop at "Last used".
  // In the next case it is the other way round, and the part about use is dropped altogether.
  expect(line([used], null)).toEqual({ words: '1 arrangement · Last used', name: 'Morning' });
  expect(line([{ ...used, lastUsedAt: null }], yesterday)).toEqual({ words: '1 arrangement', name: null });
});

it('hands on the same records for what hasn’t changed', () => {
  // Builds new rows and a new map on each call, so any shared identity below comes from keepSame.
  const read = (size: number) =>
    heldItems(allDownloads({ completed: [held('a'), held('b', { file_size: size })] }), new Map());
  const before = read(1);
  // With nothing changed the earlier map itself comes back, not an equal copy.
  expect(keepSame(before, read(1))).toBe(before);
  const now = keepSame(before, read(2));
  // A new size for b replaces that record alone; a keeps its old one.
  expect([now.get('a') === before.get('a'), now.get('b') === before.get('b')]).toEqual([true, false]);
  // Items that are gone from the new reading aren't carried over.
  expect(keepSame(before, new Map()).size).toBe(0);
});
