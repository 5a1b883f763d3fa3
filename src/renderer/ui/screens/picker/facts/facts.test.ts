/*
 * Checks the plain functions behind the picker: reading the stock library, the tiles of the first
 * page, the state of a music package, and the questions around keeping copies. Nothing is rendered
 * or fetched; data goes in and the answer is compared. Small builders fill in what a case does not
 * care about, so that a table row shows just what sets it apart.
 */
import { describe, expect, it } from 'vitest';
import type { StockRefreshRun } from '../../../../../shared/ipc/downloads';
import type { QueueEntry, QueueStatus } from '../../../window/downloads/queue/queue-state';
import { landingTiles, type Offers, offeredSources } from './landing';
import { turnOffQuestion, turnOnQuestion } from './media/keep-copy';
import { packageDownloads, packageIssue, type Track } from './music/package-downloads';
import { readStockFolders } from './stock/stock-folders';
import { folderFace, isSuitable } from './stock/suitable';

/**
 * Each thumbnail is the item's index, so an expected picture tells which place in the folder it
 * came from.
 */
const items = (count: number, media_type = 'video') =>
  Array.from({ length: count }, (_, index) => ({
    id: `${media_type}-${index}`,
    media_type,
    thumbnail_url: `${index}`,
  }));

describe('the stock library', () => {
  it('is read whatever the site leaves out, and drawn by the nearest layout that is known', () => {
    // Takes out the first two categories; the bare string after them is there to show that it does
    // not make the reader throw.
    const [backgrounds, other] = readStockFolders({
      categories: [
        {
          id: 'static_backgrounds',
          title: 'Still Backgrounds',
          item_layout: 'medium-landscape-thumbs',
          items: [{ id: 'a', title: '', type: 'audio', preview_url: 'clip' }, { title: 'without an id' }],
          sub_folders: [{ title: 'Sky' }, { title: 'Sea', item_layout: 'carousel' }],
        },
        { title: 'Loops' },
        'nonsense',
      ],
    });
    expect(backgrounds).toMatchObject({ icon: 'image', layout: 'pictures' });
    // Sky names no layout and gets 'pictures' from its parent; Sea's 'carousel' gives 'rows' and
    // not the parent's layout.
    expect(backgrounds?.folders.map(({ layout }) => layout)).toEqual(['pictures', 'rows']);
    // toMatchObject compares the length of an array too, so this also shows that the item without
    // an id is dropped.
    expect(backgrounds?.items).toMatchObject([
      { fileId: 'stock_a', title: 'Stock Media', type: 'audio', extension: 'mp3', previewUrl: 'clip' },
    ]);
    expect(other).toMatchObject({ icon: 'wand-magic-sparkles', layout: 'rows', items: [], folders: [] });
    expect(readStockFolders(null)).toEqual([]);
  });

  // The pictures reach from the first item to the last. Ten items give steps of three; five give
  // steps of 4/3, so 0, 1.33, 2.67 and 4, which rounded down are the expected 0, 1, 2 and 4. A
  // folder of three shows them all.
  it.each([
    [3, ['0', '1', '2']],
    [5, ['0', '1', '2', '4']],
    [10, ['0', '3', '6', '9']],
  ])('shows a folder of %i by pictures from all over it', (count, pictures) => {
    const [folder] = readStockFolders({ categories: [{ items: items(count) }] });
    expect(folder && folderFace(folder, null)).toEqual({ count, pictures });
    // The items are videos, so for sounds the folder has no face: null, and not a count of 0.
    expect(folder && folderFace(folder, ['audio'])).toBeNull();
  });
});

describe('the first page', () => {
  const stock = readStockFolders({ categories: [{ title: 'Films', items: items(2) }] });
  // The fullest offer, which the cases below cut down; `types: null` sets no limit on the kind of
  // media.
  const offers: Offers = {
    types: null,
    sources: offeredSources(null),
    addsSlides: true,
    allowText: true,
    hasMusic: true,
    hasSlideshow: true,
    stock,
  };
  const titles = (more: Partial<Offers>) => landingTiles({ ...offers, ...more }).map(({ title }) => title);

  // The middle value is spread over `offers`. Without `addsSlides` the text and colour tiles speak
  // of backgrounds. For sounds Films goes, as it holds just videos, and with `stock: null` one
  // Stock Media tile stands in for the folders.
  it.each<[string, Partial<Offers>, readonly string[]]>([
    [
      'slides',
      {},
      ['Songs & Downloads', 'Text slide', 'Colour slide', 'Films', 'My Media', 'Slideshow', 'Pre & Post Service Music'],
    ],
    [
      'a background that may have words',
      { types: ['video', 'color'], addsSlides: false, hasMusic: false, hasSlideshow: false },
      ['Songs & Downloads', 'Text background', 'Colour background', 'Films', 'My Media'],
    ],
    [
      'a sound, which this stock library has none of',
      { types: ['audio'], addsSlides: false, allowText: false, hasSlideshow: false },
      ['Songs & Downloads', 'My Media', 'Pre & Post Service Music'],
    ],
    [
      'a song’s background, before the site has answered',
      {
        types: ['video', 'color'],
        sources: ['stock', 'colour'],
        addsSlides: false,
        allowText: false,
        stock: null,
        hasMusic: false,
        hasSlideshow: false,
      },
      ['Colour background', 'Stock Media'],
    ],
    [
      'slides, but for what the brand hides',
      { sources: offeredSources(null, ['library', 'backgrounds', 'downloads', 'user-media']) },
      ['Text slide', 'Colour slide', 'Films', 'Slideshow', 'Pre & Post Service Music'],
    ],
  ])('offers what can be chosen for %s', (_, more, expected) => {
    expect(titles(more)).toEqual(expected);
  });

  it('leaves no tile alone in its row', () => {
    // A wide tile fills two halves of a row and another tile one. The full offer has seven tiles,
    // so an even sum needs an odd number of wide ones.
    const rows = landingTiles(offers).reduce((halves, { isWide }) => halves + (isWide ? 2 : 1), 0);
    expect(rows % 2).toBe(0);
    // An empty list of types suits nothing, unlike null, which sets no limit.
    expect(isSuitable([], 'video')).toBe(false);
  });
});

describe('a package of music', () => {
  // Two tracks of 50 MB make 100 MB in all, so megabytes held and per cent are the same number.
  const tracks: readonly Track[] = ['a', 'b'].map((slug) => ({ id: `service_${slug}`, file_size: 50_000_000 }));
  const all = { theme: 'all', piano: false, christmas: false } as const;
  // The queue knows a track by its id with `stock_` in front: 'service_a' is found under
  // 'stock_service_a'.
  const entry = (slug: string, status: QueueStatus, percent = 0) =>
    [`stock_service_${slug}`, { status, percent } as QueueEntry] as const;
  const told = (entries: readonly (readonly [string, QueueEntry])[], refreshRun: StockRefreshRun | null = null) => {
    const downloads = packageDownloads(tracks, all, { entries: new Map(entries), refreshRun }, new Set());
    return [downloads.percent, packageIssue(all, downloads)?.text ?? null];
  };

  // With a held and b at 40 per cent, 50 MB and 20 MB make 70. With b at 100 but not yet completed
  // the sum would be 100, yet 99 is expected, so that the full figure waits for the landing. Where
  // nothing is on its way the per cent is null.
  it.each([
    ['none of it', [], [null, 'All music not downloaded to this device']],
    ['a half', [entry('a', 'completed')], [null, 'About 50 MB remaining to download']],
    ['a half, the rest on its way', [entry('a', 'completed'), entry('b', 'downloading', 40)], [70, null]],
    ['nearly all', [entry('a', 'completed'), entry('b', 'downloading', 100)], [99, null]],
    ['all', [entry('a', 'completed'), entry('b', 'completed')], [null, null]],
  ])('tells how it stands with %s here', (_, entries, expected) => {
    expect(told(entries)).toEqual(expected);
  });

  it('counts what is replaced as here, and goes on until the last has landed', () => {
    // Both tracks are completed, so no issue is told, but just one of the two has landed in this
    // run: 50 of 100 gives 50.
    const sizes = { stock_service_a: 50, stock_service_b: 50 };
    const run = { sizes, landed: ['stock_service_a'] };
    expect(told([entry('a', 'completed'), entry('b', 'completed')], run)).toEqual([50, null]);
  });

  it('says nothing of a package while the list of tracks is away, but that', () => {
    // No tracks must not read as a package that is complete: a text is still told, and there is
    // nothing to queue.
    const none = packageDownloads([], all, { entries: new Map(), refreshRun: null }, new Set());
    expect(packageIssue(all, none)).toMatchObject({ queueable: false, text: expect.stringContaining('unavailable') });
  });
});

it('asks before copies are made or deleted only what there is to decide', () => {
  const on = { files: 1, bytes: 2_500_000, freeBytes: null, neededBytes: 3_000_000, enoughSpace: true };
  // With no files there is nothing to copy, so no question is asked.
  expect(turnOnQuestion({ ...on, files: 0 })).toBeNull();
  expect(turnOnQuestion(on)?.message).toBe(
    'My Media holds 1 file, 2.5 MB. Copying it runs in the background and pauses while a playlist plays.',
  );
  // Too little space leaves a single choice.
  expect(turnOnQuestion({ ...on, enoughSpace: false })?.choices).toHaveLength(1);
  const off = { copies: 0, bytes: 0, originalsGone: [] };
  expect(turnOffQuestion(off)).toBeNull();
  // One missing original is enough for a question, even with no copies counted; its name is empty,
  // so its file id is shown.
  expect(turnOffQuestion({ ...off, originalsGone: [{ fileId: 'a', name: '' }] })).toMatchObject({
    title: 'Turn off Keep a copy?',
    names: ['a'],
  });
});
