/*
 * Checks how a feed's tracks are sorted into packages by tag, and what is derived from a package:
 * its size, its downloaded part, its music keys and the queue's record. One small feed serves the
 * package and download tests, so a change to its tags shifts the expected lists of both.
 */
import { expect, it } from 'vitest';
import { filterItems, isServiceMusicFileId, keysFor, queuePayload, resolveWithDownloads } from './package-tracks';
import { THEMES } from './selection';

/**
 * Every track has the same size, so a package's bytes are 1000 times its members.
 */
const track = (id: string, ...tags: string[]) => ({ id, tags, file_size: 1000 });
/**
 * Track "k" is tagged "Piano" with a capital, which does not match "piano", so it counts as a
 * track without piano.
 */
const feed = [
  track('a'),
  track('b', 'piano'),
  track('c', 'upbeat'),
  track('d', 'reflective'),
  track('e', 'reflective', 'piano'),
  track('f', 'christmas'),
  track('g', 'reflective', 'christmas'),
  track('h', 'ambient'),
  track('i', 'upbeat', 'ambient'),
  track('j', 'ambient', 'piano'),
  track('k', 'harp', 'Piano'),
];

it('puts each track into the packages its tags say, in the order of the feed', () => {
  const packages = THEMES.flatMap((theme) =>
    [false, true].flatMap((christmas) =>
      [false, true].map((piano) => {
        const members = filterItems(feed, { theme, christmas, piano });
        return `${theme}${christmas ? ' christmas' : ''}${piano ? ' piano' : ''}: ${members.map(({ id }) => id).join('')}`;
      }),
    ),
  );
  // The toggles must equal the tags both ways: "e" is missing from plain "reflective" because it
  // has piano. Track "j" is in no package at all, since "all" leaves out ambient tracks and the
  // ambient theme turns the piano toggle off.
  expect(packages).toEqual([
    'all: acdk',
    'all piano: be',
    'all christmas: fg',
    'all christmas piano: ',
    'upbeat: ci',
    'upbeat piano: ',
    'upbeat christmas: ',
    'upbeat christmas piano: ',
    'reflective: d',
    'reflective piano: e',
    'reflective christmas: g',
    'reflective christmas piano: ',
    // Ambient takes no toggles.
    'ambient: hi',
    'ambient piano: hi',
    'ambient christmas: hi',
    'ambient christmas piano: hi',
  ]);
});

it('has no members in a feed that is missing or holds no tracks', () => {
  expect(filterItems(undefined, { theme: 'all' })).toEqual([]);
  // Tags that are not an array count as none, and a null selection reads as "all", so only "x"
  // remains.
  expect(filterItems([null, 'a', { tags: [] }, { id: '' }, { id: 'x', tags: 'piano' }], null)).toEqual([
    { id: 'x', tags: 'piano' },
  ]);
});

it('tells how much of a package is downloaded', () => {
  // These are ids of `files` rows, with the "stock_" prefix that the feed's ids lack. "stock_h" is
  // downloaded but ambient, so it adds nothing to the package "all".
  const completed = ['stock_c', 'stock_h', 'stock_elsewhere'];
  const all = resolveWithDownloads(feed, { theme: 'all' }, completed);
  expect(all).toMatchObject({
    packageId: 'service_music_all',
    label: 'All',
    selection: { theme: 'all', piano: false, christmas: false },
    ids: ['a', 'c', 'd', 'k'],
    all: ['a', 'c', 'd', 'k'],
    totalBytes: 4000,
    downloaded: ['c'],
    downloadedItems: [feed[2]],
    downloadedBytes: 1000,
  });
  expect(resolveWithDownloads(feed, { theme: 'all' }, new Set(completed))).toEqual(all);
  expect(resolveWithDownloads(feed, { theme: 'all' }, null)).toMatchObject({ downloaded: [], downloadedBytes: 0 });
  expect(resolveWithDownloads([], null, completed)).toMatchObject({ label: 'All', items: [], totalBytes: 0 });
});

it('lists each music key once', () => {
  // The first occurrence sets a key's place; null and empty keys are dropped.
  expect(keysFor(['G', 'D', 'G', null, '', 'A'].map((key, id) => ({ id: `${id}`, key })))).toEqual(['G', 'D', 'A']);
  expect(keysFor(null)).toEqual([]);
});

it('queues a track under the one variant, without its thumbnail', () => {
  const item = { id: 'service_dawn', title: 'Dawn', thumbnail_url: 'https://x/y.jpg', category_id: 'video' };
  // The strict comparison would also fail on a `thumbnail_url` left behind as undefined.
  expect(queuePayload(item)).toStrictEqual({ id: 'service_dawn', title: 'Dawn', category_id: 'service_music' });
  // The record is a copy, so the feed's own item keeps its category.
  expect(item.category_id).toBe('video');
});

it('knows the rows of service music by their id', () => {
  expect(isServiceMusicFileId('stock_service_dawn')).toBe(true);
  // Both prefixes are needed: "stock_waves" lacks the inner "service_", and "service_dawn" is a
  // feed id, not a row's.
  for (const other of ['stock_waves', 'service_dawn', 'stock_', 'file-1', null]) {
    expect(isServiceMusicFileId(other)).toBe(false);
  }
});
