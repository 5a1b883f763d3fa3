/*
 * Checks how items and own media become sorted, searchable rows. One set of example files feeds
 * the cases: rowsOf fills in default facts for the root, a case overrides what it is about, and
 * the titles that come out are compared in order. Folder lines and the check for an emptied folder
 * are tried apart from that table.
 */
import { expect, it } from 'vitest';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { allDownloads } from '../../../window/downloads/testing/downloaded-file';
import { decoration, held, myMedia, song, stock } from '../testing/example-downloads';
import { heldItems } from './held-item';
import { hasFolder, type ListFacts, listRows, MY_MEDIA, SERVICE_MUSIC, titleFromId } from './list-rows';

/**
 * The times are spread so that a folder's place shows which of its items counts: Motion Films
 * sorts by Sea's 40, not Sky's 10. With Harvest's 45 the root runs 50, 45, 40, 30, 20.
 */
const files: readonly DownloadedFile[] = [
  song('Zion', { completed_at: 50 }),
  held('élan', { completed_at: 20 }),
  stock('Sea', 'motion_films', { completed_at: 40, file_size: 20e6 }),
  stock('Sky', 'motion_films', { completed_at: 10 }),
  stock('service_light', SERVICE_MUSIC, { completed_at: 30 }),
];
const keys = new Map([['élan', decoration('élan', { musicKey: 'G#' })]]);

function rowsOf(facts: Partial<ListFacts>) {
  const all: ListFacts = {
    items: heldItems(allDownloads({ completed: files }), keys).values(),
    media: [myMedia('Harvest', { addedAt: 45 }), myMedia('Organ', { addedAt: 1, name: '' })],
    folder: null,
    search: '',
    order: 'latest',
    hasServiceMusic: true,
    titleOf: titleFromId,
    ...facts,
  };
  return listRows(all);
}

const MUSIC = 'Pre & Post Service Music';

// The search ' S ' is trimmed and lowercased to 's'. It finds Sea and Sky themselves, because a
// search at the root replaces the stock folders by their items.
it.each<[string, Partial<ListFacts>, string[]]>([
  ['the latest first', {}, ['Zion', 'My Media', 'Motion Films', MUSIC, 'élan']],
  ['by title, whatever its accents', { order: 'az' }, ['élan', 'Motion Films', 'My Media', MUSIC, 'Zion']],
  ['what is in folders, for a search', { search: ' S ' }, ['Sea', MUSIC, 'Sky']],
  ['a song by its key', { search: 'g#' }, ['élan']],
  ['the folder of own media by its title alone', { search: 'media' }, ['My Media']],
  ['a folder’s items', { folder: 'motion_films' }, ['Sea', 'Sky']],
  ['a search in a folder', { folder: 'motion_films', search: 'sky' }, ['Sky']],
  ['own media, one without a name by its file', { folder: MY_MEDIA }, ['Harvest', 'user_Organ']],
  [
    'the music as any other folder, for a brand that wants it so',
    { hasServiceMusic: false, search: 'light' },
    ['service_light'],
  ],
])('lists %s', (_, facts, titles) => expect(rowsOf(facts).map(({ title }) => title)).toEqual(titles));

it('tells how much is in a folder', () => {
  // Rows without a line fall out through the empty array. Sea brings 20 MB of the 30, Sky the
  // rest.
  expect(rowsOf({}).flatMap((row) => ('line' in row ? row.line : []))).toEqual([
    '2 items · 14.8 MB in the app',
    '2 items - 30 MB',
  ]);
});

it('leaves a folder that was emptied', () => {
  // A function, because an iterator is spent after one pass: sharing one would leave the later
  // checks with no items.
  const items = () => heldItems(allDownloads({ completed: files }), keys).values();
  const has = (folder: string, media = [myMedia('a')]) => hasFolder({ items: items(), media, folder });
  expect([has('motion_films'), has('gone'), has(MY_MEDIA), has(MY_MEDIA, [])]).toEqual([true, false, true, false]);
});
