/*
 * Checks what is told of missing pads against one small setup: C is on the computer, and the
 * library's feed offers A, C, D and Eb. `playlistOf` turns short names into stored slides joined
 * by automatic pads and hands back their rows, which go to the coverage or to the facts of one
 * connector. Both are given `isQueued`, which reads `queued` when it is called, so a case can set
 * that first. The last case builds library pads of its own, to follow when the feed is loaded.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { LegacySlideWithTransition } from '../../../shared/playlists/playlist-rows';
import { nextTopLevelSlide, transitionFactsFor } from '../facts/transition-facts';
import { createPlaylistRows } from '../rows/playlist-rows';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { createPadFacts } from './connector-facts';
import { createPadCoverage } from './pad-coverage';
import { createStockPads } from './stock-pads';

const pad = (id: string, key: string) => ({ id, key, thumbnail_url: `https://shop.example/${id}` });
/**
 * The B under `motion` must not count, since pads are read from the `pads` category alone. That
 * makes B a key that can be missing with nothing to bring it.
 */
const feed = {
  categories: [
    { id: 'motion', items: [pad('m', 'B')] },
    { id: 'pads', items: ['A', 'C', 'D', 'Eb'].map((key) => pad(`pad-${key}`, key)) },
  ],
};

let rig: PlaylistRig;
let queued: string[];
let stock: ReturnType<typeof createStockPads>;
beforeEach(async () => {
  rig = createPlaylistRig();
  queued = [];
  stock = createStockPads({ loadStock: async () => feed, nowMs: () => 0, log: rig.log });
  // Without this wait the first questions would find an empty library, as asking starts the load
  // but doesn't wait for it.
  await stock.ready();
  rig.addFile('stock_pad-C', 'audio', { variantId: 'warm_pads', stockKey: 'C', localPath: '/c.mp3' });
});

const tracks = [
  { id: 'service_a', tags: ['upbeat'], key: 'A' },
  { id: 'service_d', tags: ['upbeat'], key: 'D' },
  { id: 'service_x', tags: ['reflective'], key: 'B' },
];
const isQueued = (fileId: string) => queued.includes(fileId);
const coverage = () => createPadCoverage({ files: rig.files, stock, serviceMusic: () => tracks, isQueued });

/** A playlist by the files of its slides; a word before a colon names the bed of a slideshow. Every connector asks for a pad. */
function playlistOf(...slides: string[]): LegacySlideWithTransition[] {
  const { playlists, playlistId } = rig;
  for (const [index, slide] of slides.entries()) {
    const [bed, music] = slide.split(':');
    const { id } = music
      ? playlists.addGroupSlide({ playlistId, customTitle: 'Show' })
      : playlists.addSlide({ playlistId, fileId: fileOf(slide, `file ${index}`), customTitle: slide });
    if (music) {
      const background =
        bed === 'file'
          ? { source: 'file', file_id: fileOf(music, `bed ${index}`) }
          : { source: 'pool', pool: { theme: music } };
      playlists.patchSlideLayers(id, { audio: { background } });
    }
    // The last slide gets one too, but it has no next row, so the coverage passes over its
    // connector.
    playlists.setTransition({ playlistId, fromSlideId: id, type: 'auto_pad' });
  }
  const rows = createPlaylistRows({ playlists, files: rig.files, songs: { withViews: (all) => all } });
  return rows.rowsWithTransitions(playlistId);
}

/** A film named by its key, or a picture. */
const fileOf = (slide: string, fileId: string) =>
  slide === 'picture'
    ? rig.addFile(fileId, 'image')
    : rig.addFile(fileId, 'video', { stockKey: slide === 'film' ? null : slide });

const itemIds = (items: readonly unknown[]) => items.map((item) => (item as { id: string }).id).sort();

// The number counts slides that lack the pad in their own key, while the ids also take in what
// connectors need. So `file:A` before C counts 0, as a slideshow is keyless by its type, yet its
// bed asks for `pad-A`. A minor key uses the pad of its relative major: Am takes C, which is here,
// and F#m takes A.
it.each<[string, string[], number, string[]]>([
  ['pads that are here', ['C', 'Am'], 0, []],
  ['two keys', ['C', 'D', 'F#m'], 2, ['pad-A', 'pad-D']],
  ['a key that no library has', ['C', 'B'], 1, []],
  ['a picture before a song', ['picture', 'D'], 1, ['pad-D']],
  ['a picture after one', ['C', 'picture'], 0, []],
  ['a slideshow with a track', ['file:A', 'C'], 0, ['pad-A']],
  ['a slideshow with a package', ['package:upbeat', 'C'], 0, ['pad-A', 'pad-D']],
  ['a package that nobody knows', ['package:folk', 'D'], 1, ['pad-D']],
  ['a film without a key', ['film', 'picture'], 0, []],
])('counts the slides without their pads, and names what would bring them: %s', (_case, slides, count, items) => {
  const { uncoveredSlideIds = [], queueableItems = [] } = coverage().coverage(playlistOf(...slides)) ?? {};
  expect([uncoveredSlideIds.length, itemIds(queueableItems)]).toEqual([count, items]);
});

it('counts no slide whose pad is on its way, and asks for nothing twice', () => {
  queued = ['stock_pad-D'];
  expect(coverage().coverage(playlistOf('D', 'D'))).toEqual({ uncoveredSlideIds: [], queueableItems: [] });
  // D# finds the Eb pad by its pitch. B gives null and not `unread`, because the library has keys,
  // just not that one.
  expect(['C', 'D', 'D#', 'B'].map(coverage().missingPadItem)).toMatchObject([null, null, { id: 'pad-Eb' }, null]);
});

describe('the facts of an automatic pad', () => {
  const facts = (...slides: string[]) => {
    const rows = playlistOf(...slides, 'film');
    const id = rows[0]?.id ?? '';
    const provider = createPadFacts({ files: rig.files, stock, isQueued });
    return [
      transitionFactsFor(rows, id, [provider], { outgoingKey: null, incomingKey: null }),
      nextTopLevelSlide(rows, id)?.id,
    ];
  };
  // Unlike in the coverage, a package that goes out adds none of its possible keys to
  // `missingPads`: `package:upbeat` before D lists D alone, where the coverage would gather A as
  // well. Lists are compared in full, but facts that a row leaves out aren't checked.
  it.each<[string[], object]>([
    [
      ['C', 'D'],
      {
        outgoingKey: 'C',
        incomingKey: 'D',
        outgoingBinding: 'slide',
        incomingBinding: 'slide',
        missingPads: ['D'],
        thumbnails: { outgoing: 'https://shop.example/pad-C', incoming: 'https://shop.example/pad-D' },
      },
    ],
    [
      ['Am', 'picture'],
      { outgoingKey: 'C', incomingKey: null, holdTitle: 'picture', incomingBinding: 'none', missingPads: [] },
    ],
    [
      ['picture', 'D'],
      { outgoingKey: null, incomingKey: null, dormantTitle: 'picture', missingPads: ['D'], unavailableTitle: null },
    ],
    [['film', 'D'], { outgoingKey: null, dormantTitle: null, unavailableTitle: 'film', missingPads: [] }],
    [['D', 'package:upbeat'], { outgoingKey: 'D', holdTitle: 'Show', incomingBinding: 'runtime' }],
    [
      ['package:upbeat', 'D'],
      { outgoingKey: null, incomingKey: 'D', outgoingBinding: 'runtime', holdTitle: null, missingPads: ['D'] },
    ],
    [['file:A', 'C'], { outgoingKey: 'A', incomingKey: 'C', outgoingBinding: 'slide', missingPads: ['A'] }],
  ])('between %j', (slides, told) => {
    expect(facts(...slides)[0]).toMatchObject(told);
  });

  it('miss no pad that is on its way', () => {
    queued = ['stock_pad-D'];
    expect(facts('A', 'D')[0]).toMatchObject({ incomingKey: 'D', missingPads: ['A'] });
  });
});

it('reads the library once, and again only a while after it could not', async () => {
  let nowMs = 0;
  let loads = 0;
  let answer: () => unknown = () => {
    throw new Error('offline');
  };
  const pads = createStockPads({
    loadStock: async () => {
      loads += 1;
      return answer();
    },
    nowMs: () => nowMs,
    log: rig.log,
  });
  // The entries are worked out from left to right: nothing is loaded at first, `itemIn` starts the
  // load, and `keys` joins the one under way, so the count ends at 1.
  expect([loads, pads.itemIn('C'), pads.keys(), loads]).toEqual([0, null, [], 1]);
  await pads.ready();
  // 59 seconds after the failure at 0 is short of the 60 that a retry waits for. `now` skips that
  // wait and fails again at 59,000. At 120,000 another 61 seconds have passed, so the third load
  // runs; its success clears the failure, and 900,000 brings no fourth.
  nowMs = 59_000;
  await pads.ready();
  expect(loads).toBe(1);
  await pads.ready({ now: true });
  answer = () => ({ categories: [{ id: 'pads', items: [pad('old', 'C'), pad('new', 'C'), { id: 'x' }] }] });
  nowMs = 120_000;
  await pads.ready();
  nowMs = 900_000;
  await pads.ready();
  // Of the two pads in C the later one wins, and the item without a key is dropped.
  expect([loads, pads.keys(), pads.itemIn('C')?.id]).toEqual([3, ['C'], 'new']);
  // The second failure in a row isn't logged again.
  expect(rig.log.lines.map(({ name }) => name)).toEqual(['auto-pad.stock-feed.unavailable']);
});
