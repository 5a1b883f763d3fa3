/*
 * Checks the rules that the store screen draws from, without rendering anything. The tables pair
 * an input with the expected result, and many rows sit on a boundary or set two facts against each
 * other to pin which one wins. Example products and files come from the testing helpers, and a
 * test overrides just what its rule reads.
 */
import { expect, it } from 'vitest';
import { BRAND_CONFIG } from '../../../testing/brand';
import { look, product, storeFile } from '../testing/example-store';
import { categoryView } from './categories';
import { type ActionFacts, primaryActionOf } from './file-state';
import { noStoreEscape } from './no-store-escape';
import { productMark } from './product-mark';
import { selectionOf } from './selection';
import { defaultSortOf, sortOptionsOf } from './sorting';

/**
 * The extension is what follows the last dot, in the case it was written in: 'a-Standard.ZIP'
 * gives 'ZIP'.
 */
const files = (...names: readonly string[]) =>
  names.map((filename) => storeFile(filename, { filename, extension: filename.split('.').at(-1) }));

// In the first row the standard package displaces the other three files. The second has no such
// package, so its two archives drop out and the PDF alone is left.
it.each([
  [
    'a song’s package stands for all of it',
    ['a-Standard.ZIP', 'a-full.zip', 'a.pdf', 'a.mp4'],
    ['a-Standard.ZIP multitrack'],
  ],
  ['a song’s extras are never offered alone', ['a-full.zip', 'b.zip', 'a.pdf'], ['a.pdf video']],
])('%s', (_, listed, offered) => {
  // The media type is compared too, because readFile replaces it for a standard package and leaves
  // that of other files as it was read.
  const selection = selectionOf(product('a', { files: files(...listed) }), null);
  expect(selection.files.map(({ id, mediaType }) => `${id} ${mediaType}`)).toEqual(offered);
});

// The version has its own id and clip, but takes the picture and the specifications from the
// product. The number 7012345 has to come out as text, and an empty heading as null.
it('takes what a version leaves out from its product', () => {
  const specifications = [
    { heading: 'Licence', value: 7_012_345 },
    { heading: '', value: 'D' },
  ];
  const song = product('a', { thumbnail: 'a.jpg', specifications, variants: [look('night', 'Night')] });
  const selection = selectionOf(song, song.variants[0] ?? null);
  expect(selection).toMatchObject({
    itemId: 'night',
    clip: { endpoint: '/preview/night', posterUrl: 'a.jpg' },
    specifications: [
      { heading: 'Licence', value: '7012345' },
      { heading: null, value: 'D' },
    ],
  });
});

// Eight values is the last count that needs no folding, and nine the first that does. The search
// row shows that spaces around the words and their case don't matter, and that a search takes the
// toggle away.
it.each([
  [8, { search: '', isExpanded: false }, { shown: 8, toggle: null, isSearchable: false }],
  [9, { search: '', isExpanded: false }, { shown: 8, toggle: 'more', isSearchable: true }],
  [9, { search: '', isExpanded: true }, { shown: 9, toggle: 'less', isSearchable: true }],
  [9, { search: ' VALUE 9 ', isExpanded: false }, { shown: 1, toggle: null, isSearchable: true }],
])('a category of %i values, seen as %j, shows %j', (count, seen, { shown, ...rest }) => {
  // Titles count from 1, so among nine values 'value 9' matches exactly one.
  const values = Array.from({ length: count }, (_, index) => ({ id: `${index}`, title: `Value ${index + 1}` }));
  const view = categoryView({ values }, seen);
  expect(view).toMatchObject(rest);
  expect(view.values).toHaveLength(shown);
});

/**
 * Three files, none here and nothing under way, which alone would give 'download-all'. A row below
 * changes just the facts it is about.
 */
const idle: ActionFacts = {
  fileCount: 3,
  hereCount: 0,
  hasReplacement: false,
  isPressed: false,
  phase: null,
  hasAllLanded: false,
};
// Order matters in primaryActionOf, and the rows hold it in place: a paused queue outranks files
// that are all here, landed files outrank a press, and a replacement counts only once every file
// is here.
it.each<[string, Partial<ActionFacts>]>([
  ['none', { fileCount: 0 }],
  ['download', { fileCount: 1 }],
  ['download-all', { hereCount: 1, hasReplacement: true }],
  ['downloading', { isPressed: true }],
  ['downloading', { phase: 'paused', hereCount: 3, hasReplacement: true }],
  ['downloading', { isPressed: true, hereCount: 3, hasReplacement: true }],
  ['downloaded', { isPressed: true, hasAllLanded: true }],
  ['downloaded', { hereCount: 3 }],
  ['update', { hereCount: 3, hasReplacement: true }],
])('the main action is %s with %j', (kind, facts) => {
  expect(primaryActionOf({ ...idle, ...facts })).toBe(kind);
});

/**
 * Names no access type, so the row that uses it as it stands covers the fallback to 'store', which
 * comes out as 'free' when the access doesn't lapse.
 */
const held = { downloadedFiles: 1, totalFiles: 2, isComplete: false, isPartial: true, hasDownloads: true };
it.each([
  [
    { ...held, accessType: 'store', lapses: true },
    { arm: 'subscription', isPartial: true },
  ],
  [
    { ...held, accessType: 'stock', isPartial: false },
    { arm: 'stock', isPartial: false },
  ],
  [held, { arm: 'free', isPartial: true }],
  [{ ...held, hasDownloads: false }, null],
])('%j is marked as %j', (status, mark) => expect(productMark(status)).toEqual(mark));

// An option without a label is called by its value. The default 'az' is kept although the only
// option listed is 'new'.
it('sorts by what the store says, else by what it offers first, else by the latest', () => {
  const sortOptions = [{ value: 'new', label: '' }];
  expect(sortOptionsOf({ sortOptions })).toEqual([{ value: 'new', label: 'new' }]);
  expect(sortOptionsOf({ sortOptions: [] }).map(({ label }) => label)).toEqual(['Latest', 'Popular', 'A-Z']);
  expect([
    defaultSortOf({ defaultSort: 'az', sortOptions }),
    defaultSortOf({ defaultSort: null, sortOptions }),
    defaultSortOf({ defaultSort: null, sortOptions: [] }),
  ]).toEqual(['az', 'new', 'latest']);
});

// The last row has every module off and still has to lead somewhere, which is playlists.
it.each([
  [{ library: true }, 'library', 'Browse library'],
  [{ library: false }, 'playlists', 'Go to Playlists'],
  [{ library: false, playlists: false }, 'downloads', 'Go to Downloads'],
  [{ library: false, playlists: false, downloads: false }, 'playlists', 'Go to Playlists'],
])('a brand with %j leads from no store to %s', (modules, section, label) => {
  expect(noStoreEscape({ ...BRAND_CONFIG, modules })).toMatchObject({ section, label });
});
