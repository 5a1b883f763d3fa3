/*
 * Plays starts of the application against a fake site and a fake disk. `site` maps file names to
 * documents, `asked` notes the reads, and `copy` is the text on the disk. All three live outside
 * `start`, so a second start in the same test finds what the first one left, while its feed begins
 * with nothing in memory.
 */
import { beforeEach, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createServiceMusicFeed } from './service-music-feed';

const V3 = 'v3/service-music.json';
const V2 = 'v2/service-music.json';
const feedOf = (...ids: unknown[]) => ({ items: ids.map((id) => ({ id })) });

const site = new Map<string, unknown>();
const asked: string[] = [];
let copy: string | null;
beforeEach(() => {
  site.clear();
  asked.length = 0;
  copy = null;
});

/** The application as it starts, perhaps for another site. */
function start(contentSpace = 'https://site/app') {
  const log = createRecordingLog();
  const feed = createServiceMusicFeed({
    async readSiteFile(name) {
      asked.push(name);
      // A name that isn't set reads as a file that isn't there; a stored `Error` stands for one
      // that can't be read.
      const answer = site.get(name) ?? null;
      if (answer instanceof Error) throw answer;
      return answer;
    },
    contentSpace,
    copy: {
      read: () => copy,
      async write(text) {
        copy = text;
      },
      remove() {
        copy = null;
      },
    },
    nowMs: () => 1,
    log,
  });
  return { ...feed, log, ids: () => feed.getItems().map(({ id }) => id) };
}

it('is asked once, and is there without a network at the next start', async () => {
  // The repeated `a`, the empty id and the number are dropped.
  site.set(V3, feedOf('a', 'a', '', 7, 'b'));
  const first = start();
  // Two loads at once share one request, and the third finds the answer already there, so the site
  // is read once.
  await Promise.all([first.load(), first.load()]);
  await first.load();
  expect([first.ids(), asked]).toEqual([['a', 'b'], [V3]]);

  site.set(V3, new Error('offline'));
  const second = start();
  second.primeFromDisk();
  expect(second.ids()).toEqual(['a', 'b']);
  // The reason comes back although the items from the disk are still held.
  expect(await second.load()).toBe('offline');
  // The previous file would take the place of a better copy.
  expect([second.ids(), asked]).toEqual([
    ['a', 'b'],
    [V3, V3],
  ]);
  expect(second.log.lines).toMatchObject([{ payload: { cached: true } }]);

  // The copy notes the address of its file, which lies under the first site, so this start leaves
  // it alone.
  const elsewhere = start('https://other');
  elsewhere.primeFromDisk();
  expect(elsewhere.hasItems()).toBe(false);
  second.clear();
  expect([second.hasItems(), copy]).toEqual([false, null]);
});

it.each([
  ['is missing', undefined],
  ['can not be read', new Error('HTTP 500')],
  ['is no list', { items: 'none' }],
])('takes the previous file where the present one %s', async (_, present) => {
  // The missing case leaves `site` without an entry, which reads as null.
  if (present) site.set(V3, present);
  site.set(V2, feedOf('old'));
  const feed = start();
  await feed.load();
  expect(feed.ids()).toEqual(['old']);
});

it('is asked again after a failure, and where it wasn’t there: a web filter may have kept it away', async () => {
  site.set(V3, new Error('offline'));
  const feed = start();
  await feed.load();
  site.clear();
  await feed.load();
  site.set(V3, feedOf('back'));
  await feed.load();
  await feed.load();
  // The first two loads fall through to the previous file and find none. The third gets the
  // present one, and the fourth asks nothing.
  expect([asked, feed.ids()]).toEqual([[V3, V2, V3, V2, V3], ['back']]);
});
