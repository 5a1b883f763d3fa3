/*
 * Tests the installing of included playlists against a fake library, in which a set of ids stands
 * for what is here and a list collects the playlists whose details have landed. The shared
 * document is read when it is fetched, so a test may replace it first. Gates hold a fetch or a
 * filling open, so that an end can come in the middle of it. The last test goes past the installer
 * and reads single entries directly.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { MEDIA_LINK_HOST } from '../../utils/media-link';
import { createDefaultPlaylists } from './default-playlists';
import { includedEntry, readEntry } from './included-entry';

const data = { slides: [] };
const entry = (default_id: string, given = {}) => ({ default_id, name: default_id, data, ...given });

let here: Set<string>;
let landed: string[];
let document: unknown;
beforeEach(() => {
  here = new Set();
  landed = [];
  document = { version: 1, playlists: [entry('one'), entry('two'), entry('three')] };
});

function setUp({ fetch = async () => document, fill = async (_: string) => undefined as unknown } = {}) {
  const log = createRecordingLog();
  const asked: unknown[] = [];
  const playlists = createDefaultPlaylists({
    fetchDocument() {
      asked.push('fetch');
      return fetch();
    },
    installedIds: () => here,
    add({ defaultId }, title) {
      // The column on the error has to reach the log along with the message.
      if (defaultId === 'odd') throw Object.assign(new Error('no such kind'), { column: 'slide_type' });
      here.add(defaultId);
      // The title doubles as the playlist's id, so the waiting and landed playlists can be
      // compared by name.
      return { playlistId: title, filesToDownload: [] };
    },
    appVersion: () => '2.0.0',
    fillDetails: fill,
    detailsLanded: (playlistId) => void landed.push(playlistId),
    log,
  });
  return { ...playlists, asked, log, told: () => log.lines.map(({ name }) => name.replace('defaults.install.', '')) };
}

it('makes each playlist once, and skips what this version can not install', async () => {
  // Seven entries give two playlists. The first is made; null, an empty id, a need for 2.0.1 where
  // 2.0.0 runs, and a failing add drop out; the second "one" is passed over without a line; and
  // the entry without a name takes its title from the data.
  document = {
    version: 1,
    playlists: [
      ...[entry('one'), null, entry(''), entry('new', { min_app_version: '2.0.1' }), entry('odd')],
      ...[entry('one'), entry('two', { name: '', data: { ...data, playlist: { title: 'Two' } } })],
    ],
  };
  const details = gate();
  const { install, awaitingDetails, end, asked, told, log } = setUp({ fill: () => details.opened });
  // The second call joins the run of the first, which is why one fetch is recorded and both answer
  // 2.
  const runs = [install(), install()];
  expect(await Promise.all(runs)).toEqual(runs.map(() => ({ success: true, installed: 2 })));
  expect(awaitingDetails()).toEqual(['one', 'Two']);
  expect(asked).toEqual(['fetch']);
  expect(told()).toEqual([
    ...['entry-installed', 'entry-skipped-malformed', 'entry-skipped-id', 'entry-skipped', 'entry-failed'],
    ...['entry-installed', 'completed'],
  ]);
  expect(log.lines[4]?.payload).toMatchObject({ defaultId: 'odd', message: 'no such kind', column: 'slide_type' });
  details.open();
  // By now "one" and "two" are here, and "odd" fails again, so nothing is added.
  expect(await install()).toEqual({ success: true, installed: 0 });
  here.delete('two');
  expect(await install()).toEqual({ success: true, installed: 1 });
  await end();
  expect(awaitingDetails()).toEqual([]);
});

// A null document leaves no line in the log, one that can't be read is warned of, and an empty
// list completes with zero.
it.each<[string, unknown, string[]]>([
  ['none', null, []],
  ['one of a later version', { version: 2, playlists: [] }, ['invalid-wrapper']],
  ['one without playlists', { version: 1 }, ['invalid-wrapper']],
  ['an empty list', { version: 1, playlists: [] }, ['completed']],
])('a document that is %s makes nothing', async (_, published, lines) => {
  document = published;
  const { install, told } = setUp();
  expect(await install()).toEqual({ success: true, installed: 0 });
  expect(told()).toEqual(lines);
});

it('nothing is written for a customer who has left', async () => {
  const fetched = gate();
  const waiting = setUp({ fetch: () => fetched.opened.then(() => document) });
  const run = waiting.install();
  const ended = waiting.end();
  // end waits for the run and the run for the fetch, so the gate must open before ended is
  // awaited. The run then finds that its generation has passed and writes nothing.
  fetched.open();
  await ended;
  expect([await run, here.size]).toEqual([{ success: true, installed: 0 }, 0]);
  expect(waiting.log.lines).toMatchObject([{ name: 'defaults.install.ended', payload: { written: 0, filledIn: 0 } }]);

  const second = gate();
  const filling = setUp({
    async fill(playlistId) {
      if (playlistId === 'one') throw new Error('offline');
      await second.opened;
    },
  });
  await filling.install();
  // A failed filling still takes its playlist off the waiting list, and the run goes on to "two",
  // which stays at the gate.
  await vi.waitFor(() => expect(filling.awaitingDetails()).toEqual(['two', 'three']));
  const stopped = filling.end();
  second.open();
  await stopped;
  // The filling of "two" finishes after the end began, so its landing isn't told.
  expect(landed).toEqual(['one']);
  expect(filling.told().slice(-2)).toEqual(['hydrate-failed', 'ended']);
  // filledIn counts the playlists that were attempted, "one" with its failure and "two", before
  // the loop stopped at "three".
  expect(filling.log.lines.at(-1)?.payload).toEqual({ written: 3, filledIn: 2 });
});

function gate() {
  let open: () => void = () => undefined;
  // The executor runs at once, so open already holds the real resolve when gate returns.
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  return { opened, open: () => open() };
}

it("a playlist may link pictures of the brand's, and names no other file of a customer's own", () => {
  const url = `https://${MEDIA_LINK_HOST}/a.jpg`;
  const picture = { type: 'user_file', media_type: 'image', url, preview_url: url };
  // The reference lies several levels down in the slide data, so the search has to go through
  // nested lists and objects.
  const read = (reference: object) =>
    readEntry(entry('one', { data: { slides: [{ layer_refs: { a: [reference] } }] } }), '2.0.0');
  expect(read(picture)).toMatchObject({ defaultId: 'one' });
  // Each change breaks one condition of a linked picture: its kind, its preview or the https
  // scheme.
  for (const changes of [{ media_type: 'video' }, { preview_url: null }, { url: url.replace('https', 'http') }]) {
    expect(read({ ...picture, ...changes })).toBe('user-file-refs');
  }
  expect(includedEntry(document, 'two', '2.0.0')).toEqual({ defaultId: 'two', name: 'two', data });
  expect(includedEntry(document, 'gone', '2.0.0')).toBeNull();
});
