/*
 * Runs the catalogue and the stream grants against a fake store. `api` notes every path in
 * `asked`, then gives back whatever the current `answer` makes of it, throwing where that is an
 * `Error`. A test sets `answer` before it calls, and may swap it halfway to play another store.
 * The noted paths and the log lines are shared by the tests, so both are emptied before each one.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { normaliseAccessAnswer } from '../../../shared/store/item-access';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { failureOf } from '../testing/open-store';
import { createCatalogue } from './catalogue';
import { createStreamGrants } from './stream-grants';

const asked: string[] = [];
const log = createRecordingLog();
let answer: (path: string) => unknown;
beforeEach(() => {
  // Emptied in place, because `api` and the catalogue keep hold of these same two objects through
  // all the tests.
  asked.length = 0;
  log.lines.length = 0;
});

const api = {
  async request(path: string) {
    asked.push(path);
    // The path is noted before the answer is made, so an `answer` can tell which request it
    // serves: `asked.length` is 1 during the first.
    const found = answer(path);
    if (found instanceof Error) throw found;
    return found;
  },
};
const access = {
  checkAccess: async () => normaliseAccessAnswer({ access: { has_access: true, access: { type: 'library' } } }),
};
const catalogue = createCatalogue({ api, access, log });

it('asks for a page of products as the store is told to sort and filter it', async () => {
  answer = () => ({
    products: [{ id: 'p', title: 'Harbour', published_at: '7' }],
    pagination: { has_more: true, cursors: { starting_after: 'c' } },
  });
  expect(await catalogue.listProducts({ storeId: 'a/b' })).toEqual({
    products: [{ id: 'p', title: 'Harbour', thumbnail: null, datePublished: 7 }],
    hasMore: true,
    cursor: 'c',
  });
  await catalogue.listProducts({
    storeId: 's',
    limit: 9,
    sort: 'az',
    search: 'a b',
    categories: ['x', 'y'],
    cursor: 'c',
  });
  // The first path shows the defaults, and that an absent search, category or cursor leaves no
  // parameter behind. The slash of `a/b` is escaped, so that the id stays one part of the path;
  // the comma between categories is escaped too.
  expect(asked).toEqual([
    '/v2/stores/a%2Fb/products?limit=24&type=latest',
    '/v2/stores/s/products?limit=9&type=az&search=a%20b&category=x%2Cy&starting_after=c',
  ]);
  // An answer without a list is a failure, not an empty page.
  answer = () => ({});
  await expect(catalogue.listProducts({ storeId: 's' })).rejects.toThrow('no products');
});

it('reads a store and a product, and what is missing of them as missing', async () => {
  // The store names no id, so the one that was asked for stands in. A category has nothing to fall
  // back on and gets an empty id. An option given as plain text is its own label.
  answer = () => ({ store: { sort_options: ['az', { value: 'new' }], categories: [{ title: 'Season' }] } });
  expect(await catalogue.getStore('s')).toMatchObject({
    id: 's',
    title: null,
    categories: [{ id: '', title: 'Season', values: [] }],
    sortOptions: [
      { value: 'az', label: 'az' },
      { value: 'new', label: null },
    ],
  });
  answer = () => ({ product: { variants: [{ id: 'v', files: [{ id: 'f', size: 3 }] }] } });
  expect(await catalogue.getProduct('s', 'p')).toMatchObject({
    id: 'p',
    files: [],
    variants: [{ id: 'v', files: [{ id: 'f', size: { bytes: 3 } }] }],
  });
  // The fake access check says `library`; a window gets the word that `wireAccessType` makes of
  // it.
  expect(await catalogue.getItemAccess('p')).toMatchObject({ has_access: true, access: { type: 'free' } });
});

it('lists every song once by its title, and ends where the store never does', async () => {
  const titles = ['Waves', 'Hills', 'Hills', 'Dawn'];
  // The nth request gives the nth title, and `has_more` turns false at the fourth. Both `Hills`
  // share an id, so four products make three rows.
  answer = () => ({
    products: [{ id: titles[asked.length - 1], title: titles[asked.length - 1] }],
    pagination: { has_more: asked.length < titles.length, cursors: { starting_after: 'next' } },
  });
  const rows = await catalogue.buildSongListRows('s');
  expect(rows.map(({ title }) => title)).toEqual(['Dawn', 'Hills', 'Waves']);
  // Each page promises another one, so only the limit on pages ends the walk. Its product has no
  // id and gives no row.
  answer = () => ({ products: [{}], pagination: { has_more: true, cursors: { starting_after: 'next' } } });
  asked.length = 0;
  expect(await catalogue.buildSongListRows('s')).toEqual([]);
  expect(asked).toHaveLength(500);
  expect(log.lines).toMatchObject([{ name: 'catalogue.song-list.truncated' }]);
});

describe('a stream', () => {
  const NOW_SEC = 1000;
  const item = { itemId: 'i', fileId: 'f' };
  const getStreamUrl = createStreamGrants({
    api,
    access: { getFreshStreamEndpoint: async () => ({ stream: '/fresh', endpointsExpire: null }) },
    sameEndpoint: (a, b) => a === b,
    nowMs: () => NOW_SEC * 1000,
    log,
  });
  // Each row holds a name, the request, the endpoints expected in order, and the endpoint that
  // answers 403. With the clock at 1000 s, an end at 1300 leaves 300 s and is kept, while 1299
  // leaves 299 s and is renewed.
  it.each([
    ['plays from its endpoint', { ...item, endpointsExpire: NOW_SEC + 300 }, ['/old']],
    ['has a new one where the old one ends soon', { ...item, endpointsExpire: NOW_SEC + 299 }, ['/fresh']],
    ['has a new one once the old one is refused', item, ['/old', '/fresh'], '/old'],
    ['fails without its item', { endpointsExpire: 0 }, ['/old'], '/old'],
    ['asks once where the new one is the same', { ...item, streamEndpoint: '/fresh' }, ['/fresh'], '/fresh'],
  ])('%s', async (_, request, endpoints, refused = '') => {
    answer = (path) => (path === refused ? failureOf(403) : { serve: { id: 'serve', url: path } });
    const answered = await getStreamUrl({ streamEndpoint: '/old', ...request });
    expect(asked).toEqual(endpoints);
    // The last endpoint asked decides the outcome: if it was the refused one, the refusal arrives
    // as data and not as a rejection.
    const last = endpoints.at(-1);
    expect(answered).toMatchObject(
      last === refused
        ? { streamError: { message: 'HTTP 403', statusCode: 403 } }
        : { serveId: 'serve', streamUrl: last },
    );
  });
});
