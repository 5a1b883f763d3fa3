/*
 * Follows lyric pages from their cutting within a section to their time on the stage, the title
 * and chord placement, and the corner cue. Small songs are built from bar numbers and timed lines,
 * planned in a given order, and asked what is up at a chosen second. Times sit on or just beside a
 * limit, so a changed hold, gap or lead moves a case to the other side. The leads and the cue's
 * duration come from the full band fixture's display settings, on which the expected seconds
 * depend.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../../package/fixtures/full-band';
import type { SongPackage, SongSection, SungLine } from '../../package/manifest';
import { plan, position } from '../../plan/song-plan';
import type { PageSize } from '../lyric-choices';
import { cue } from './line-cue';
import { chordsAtTop, showsTitle } from './opening';
import { type PadReturn, padHoldPage, placedPageAt, planSecOfPage } from './placed-page';
import { pageCount, pageIndex, pages, sectionPage } from './section-pages';

type Line = readonly [text: string, tSec: number, tEndSec?: number | undefined];

function linesOf(lines: readonly Line[]): SungLine[] {
  return lines.map(([text, tSec, tEndSec]) => {
    const line = { text, tSec, tSecRaw: tSec, conf: 1, chords: [] };
    // Without an end the line has no tEndSec, which the paging code treats as singing never heard
    // ending.
    return tEndSec === undefined ? line : { ...line, tEndSec };
  });
}

/** Bars last 2 seconds: a section of bar n starts at 2n - 2. */
function section(id: string, startBar: number, lines: readonly Line[], more: Partial<SongSection> = {}): SongSection {
  const shared = { id, type: 'verse', label: id, startBar, startSec: 2 * startBar - 2, vocalOffsetBeats: 0 };
  return { ...shared, lines: linesOf(lines), pages: [], ...more };
}

/** Sections follow one another in the recording, between Start and End. */
function songOf(endBar: number, ...sections: SongSection[]): SongPackage {
  const start = section('start', 1, [], { type: 'start' });
  // The end section closes the last real one: with endBar 11, a section from bar 1 runs from 0 to
  // 20 seconds.
  return { ...fullBandSong, sections: [start, ...sections, section('end', endBar, [], { type: 'end' })] };
}

const itemsOf = (...ids: string[]) => ids.map((sectionId, index) => ({ id: `${index}`, sectionId }));

/** The page up at a second of the order, as the place in the order and the page's id. */
function upAt(
  song: SongPackage,
  order: string[],
  planSec: number,
  linesPerPage: PageSize = 4,
  padReturn: PadReturn | null = null,
) {
  const items = itemsOf(...order);
  // The plan and the lookup get the same items, so the position's itemIndex and the neighbours
  // refer to one order.
  const placed = placedPageAt(song, items, position(plan(song, items, null), planSec), linesPerPage, null, padReturn);
  return placed && `${placed.itemIndex} ${placed.page.id}`;
}

describe('the pages of a section', () => {
  // E starts gapSec after second 7, where D ends if endSec is 7. A leftover line joins the page
  // before it up to 4 seconds after that end, a hold of 1 plus a gap of 3: a gap of 4 starts E at
  // 11 and joins, 4.1 leaves it alone.
  const five = (gapSec: number, endSec?: number): Line[] => [
    ['A', 0, 1],
    ['B', 2, 3],
    ['C', 4, 5],
    ['D', 6, endSec],
    ['E', 7 + gapSec, 20],
  ];

  it.each<[what: string, lines: Line[], baked: number[][], linesPerPage: PageSize, expected: number[][]]>([
    ['stand as prepared at four lines', five(1, 7), [[0, 1, 2, 3, 4]], 4, [[0, 1, 2, 3, 4]]],
    [
      'are cut in twos, a last line sung straight on staying',
      five(4, 7),
      [[0, 1, 2, 3, 4]],
      2,
      [
        [0, 1],
        [2, 3, 4],
      ],
    ],
    [
      'are cut in twos, a last line after a gap standing alone',
      five(4.1, 7),
      [[0, 1, 2, 3, 4]],
      2,
      [[0, 1], [2, 3], [4]],
    ],
    [
      'keep a last line where nobody knows when the one before ends',
      five(9),
      [[0, 1, 2, 3, 4]],
      2,
      [
        [0, 1],
        [2, 3, 4],
      ],
    ],
    [
      'are fours where none were prepared',
      [...five(0), ['F', 30]],
      [],
      4,
      [
        [0, 1, 2, 3],
        [4, 5],
      ],
    ],
    [
      'never begin with a response',
      [
        ['A', 0],
        ['(B)', 1],
        ['C', 2],
        ['(D)', 3],
      ],
      [],
      2,
      [[0, 1, 2, 3]],
    ],
    [
      'leave out lines that are not there',
      [
        ['A', 0],
        ['B', 1],
      ],
      [[7], [1, 9]],
      4,
      [[1]],
    ],
    ['are none without lines', [], [], 4, []],
  ])('%s', (_, lines, baked, linesPerPage, expected) => {
    // Responses don't count towards a page's size, so A, (B), C, (D) fill one page of two sung
    // lines.
    expect(pages(section('verse', 1, lines, { pages: baked }), linesPerPage)).toEqual(expected);
  });

  it('are found by their place, and their place by their first line', () => {
    const verse = section('verse', 1, [
      ['A', 0],
      ['B', 1],
      ['C', 20],
      ['D', 21],
    ]);
    const second = sectionPage(verse, 1, 2);
    expect(second).toEqual({ id: 'verse-2', sectionId: 'verse', lineIndices: [2, 3], isInstrumental: false });
    expect([second && pageIndex(second, verse, 2), second && pageIndex(second, verse, 4), pageCount(verse, 2)]).toEqual(
      [1, null, 2],
    );

    const intro = section('intro', 1, [], { instrumentalChords: [{ beat: 0, symbol: 'G' }] });
    const chords = sectionPage(intro, 0, 4);
    expect(chords).toEqual({ id: 'intro-instrumental', sectionId: 'intro', lineIndices: [], isInstrumental: true });
    expect([chords && pageIndex(chords, intro, 4), pageCount(intro, 4), sectionPage(intro, 1, 4)]).toEqual([
      0,
      1,
      null,
    ]);
    // With neither words nor chords, a section has no page at all, not an empty one.
    expect([pageCount(section('link', 1, []), 4), sectionPage(section('link', 1, []), 0, 4)]).toEqual([0, null]);
  });
});

describe('the page on the stage', () => {
  // 0 to 20, 20 to 40 and 40 to 50 of the recording.
  const song = (thirdLineSec: number) =>
    songOf(
      26,
      section(
        'one',
        1,
        [
          ['A', 5, 8],
          ['B', 9, 12],
          ['C', thirdLineSec, 19.8],
        ],
        { pages: [[0, 1], [2]] },
      ),
      section(
        'two',
        11,
        [
          ['D', 19.5, 25],
          ['E', 36, 40.5],
        ],
        { pages: [[0], [1]] },
      ),
      section('link', 21, []),
      section('three', 23, [['F', 47, 48]]),
    );

  // With the third line at 17, its page comes up at 16. The first page ends at 12 and is held to
  // 13, leaving exactly the 3 seconds that are bridged; at 17.1 the gap is too long and the stage
  // clears after 13. Section two starts at 20, but D at 19.5 brings its page up at 18.5. E rings
  // to 40.5, so it is held to 41.5 of the recording, which is 21.5 in the order two, link.
  it.each<[what: string, third: number, order: string[], planSec: number, up: string | null]>([
    ['nothing before its lead', 17, ['one'], 3.9, null],
    ['the first page from its lead on', 17, ['one'], 4, '0 one-0'],
    ['a page through a short gap', 16.9, ['one'], 15, '0 one-0'],
    ['a page until a second after its singing, before a longer gap', 17.1, ['one'], 13, '0 one-0'],
    ['nothing then, however near the next page comes', 17.1, ['one'], 16, null],
    ['the next item’s page before its bar line', 17, ['one', 'two'], 18.5, '1 two-0'],
    ['the item’s own page until then', 17, ['one', 'two'], 18.4, '0 one-2'],
    ['a note held into the section recorded next', 17, ['two', 'link'], 21.4, '0 two-1'],
    ['no longer than it rings', 17, ['two', 'link'], 21.6, null],
    ['nothing held after a jump', 17, ['two', 'three'], 20.5, null],
    ['the order’s own neighbours, one section being gone', 17, ['gone', 'one', 'two'], 18.5, '1 two-0'],
  ])('is %s', (_, third, order, planSec, up) => {
    expect(upAt(song(third), order, planSec)).toBe(up);
  });

  it('follows the recording without an order', () => {
    const recorded = plan(song(17), itemsOf('one', 'two'), null);
    // The null items make the neighbours come from the recording, where section two follows one.
    expect(placedPageAt(song(17), null, position(recorded, 18.5), 4, null, null)?.page.id).toBe('two-0');
  });

  it('stays into a pad for as long as its note, two seconds at the most', () => {
    const held = (noteEndSec: number, heldSec: number) =>
      padHoldPage(songOf(11, section('one', 1, [['A', 5, noteEndSec]])), 'one', heldSec, 4, null)?.id ?? null;
    // The bar line is at 20. A note ending at 20.5 plus the 1 second hold lasts to 21.5, so 1.5
    // seconds into the pad is the last moment. A note to 30 would last longer, but the 2 second
    // limit ends it. One that ended at 10 is gone before the pad starts.
    expect([held(20.5, 1.5), held(20.5, 1.6), held(30, 2), held(30, 2.5), held(10, 0)]).toEqual([
      'one-0',
      null,
      'one-0',
      null,
      null,
    ]);
  });

  it('is only the next item’s on the way back from a pad, and nothing from before it afterwards', () => {
    const back = { fromSec: 16, toSec: 20 };
    // At 17 the item's own page one-2 would be up, but until toSec only the next item's page may
    // show. At 21 the return is over and section two shows its own page.
    expect([17, 18.5, 21].map((sec) => upAt(song(17), ['one', 'two'], sec, 4, back))).toEqual([
      null,
      '1 two-0',
      '1 two-0',
    ]);
    // The link starts at plan second 20, which is the return's toSec, so the note from section two
    // is dropped in the second play.
    expect([20.5, 20.5].map((sec, play) => upAt(song(17), ['two', 'link'], sec, 4, play === 0 ? null : back))).toEqual([
      '0 two-1',
      null,
    ]);
  });

  it('is the chosen one where a song rests for it', () => {
    const order = itemsOf('two', 'one');
    const { entries } = plan(song(17), order, null);
    const restsAt = (entry: number, index: number) => {
      const at = entries[entry];
      return at && Number(planSecOfPage(song(17), at, index, 4).toFixed(3));
    };
    // Section two starts at 20 and its first page comes up at 18.5, so the rest is clamped to the
    // item's start plus 0.01. Its second comes up at 35, 15 seconds in. Section one is placed at
    // 20 in this order and has no third page, so index 2 falls back to 20.
    expect([restsAt(0, 0), restsAt(0, 1), restsAt(1, 1), restsAt(1, 2)]).toEqual([0.01, 15.01, 36.01, 20]);
    // Resting there must really bring up the chosen page; the 0.01 carries it past rounding at the
    // limit.
    expect(upAt(song(17), ['two', 'one'], restsAt(1, 1) ?? 0)).toBe('1 one-2');
  });

  it('leaves the first seconds to the title, and then the top to the chords', () => {
    const chords = sectionPage(section('intro', 1, [], { instrumentalChords: [{ beat: 0, symbol: 'G' }] }), 0, 4);
    const words = sectionPage(section('one', 1, [['A', 0]]), 0, 4);
    // The itemIndex is set apart from the time, so that being the first item and being within the
    // title's seconds can be tested separately.
    const at = (planSec: number, itemIndex = 0) => ({
      ...position(plan(song(17), itemsOf('one'), null), planSec),
      itemIndex,
    });
    expect([
      showsTitle(at(4.9), null),
      showsTitle(at(4.9), chords),
      showsTitle(at(4.9), words),
      showsTitle(at(5), null),
    ]).toEqual([true, true, false, false]);
    // The first item's chords stand at the top at any time, a later item's only while the title is
    // up, and words never do.
    expect([
      chordsAtTop(at(9), chords),
      chordsAtTop(at(9, 1), chords),
      chordsAtTop(at(4, 1), chords),
      chordsAtTop(at(1), words),
    ]).toEqual([true, false, true, false]);
  });
});

describe('the cue', () => {
  const chords = [{ beat: 0, symbol: 'G' }];
  const song = songOf(
    31,
    section(
      'one',
      1,
      [
        ['A', 5, 8],
        ['B', 9, 12],
        ['C', 15, 19],
      ],
      { pages: [[0, 1], [2]] },
    ),
    section('solo', 11, [], { instrumentalChords: chords }),
    section('two', 16, [['D', 33, 35]]),
  );
  const cuedAt = (planSec: number, linesPerPage: PageSize = 4, cueingChords = false, itemIndex?: number) => {
    const order = plan(song, itemsOf('one', 'solo', 'two'), null);
    const at = position(order, planSec);
    // Index 3 is past the three entries, which lets a case ask for a cue outside the order.
    const cued = cue(song, order, { ...at, itemIndex: itemIndex ?? at.itemIndex }, { linesPerPage, cueingChords });
    return cued && `${cued.sectionId} ${cued.lineIndex}`;
  };

  // Line C is sung at 15 and its page comes up at 14, so the cue starts at 11. In twos, B ends at
  // 12, only 3 seconds before C, which is less than the cue's lead, and nothing is announced. The
  // solo's chords come up at its start, second 20, with no lead taken off: 18 is near enough, 16.9
  // is not.
  it.each<[what: string, cued: string | null, expected: string | null]>([
    ['nothing long before a page', cuedAt(10.9), null],
    ['a page for three seconds, also over words', cuedAt(11), 'one 2'],
    ['nothing once it is up', cuedAt(14), null],
    ['no small page over words still sung', cuedAt(11, 2), null],
    ['a small page four seconds after the words', cuedAt(29, 2), 'two 0'],
    ['nothing of a section without words', cuedAt(18), null],
    ['its chords, where chords are shown', cuedAt(18, 4, true), 'solo null'],
    ['nothing beyond them', cuedAt(16.9, 4, true), null],
    ['nothing outside the order', cuedAt(11, 4, false, 3), null],
  ])('names %s', (_, cued, expected) => {
    expect(cued).toBe(expected);
  });
});
