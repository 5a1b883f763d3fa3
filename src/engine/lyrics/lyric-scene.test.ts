/*
 * Checks, without a browser page, what is shown at a moment of a song's plan: the parts of the
 * scene, how clear the credits are, and which pages or lines the musicians' panel holds.
 * `sourceAt` makes the moment, the function under test answers with data, and helpers such as
 * `told` flatten that to short strings or lists. The times follow from the order of the sections,
 * so a case with another order has another time scale.
 */
import { describe, expect, it } from 'vitest';
import { sectionPage } from '../../shared/songs/lyrics/pages/section-pages';
import { fullBandSong } from '../../shared/songs/package/fixtures/full-band';
import { pianoVersion } from '../../shared/songs/package/fixtures/piano-version';
import { plan } from '../../shared/songs/plan/song-plan';
import { creditsOpacity } from './credits';
import { type LyricScene, type LyricSource, type LyricView, lyricScene } from './lyric-scene';
import { panelPages } from './panel/panel-pages';
import { scrollPoint, scrollRows } from './panel/scroll-rows';
import { lyricMoments } from './testing/lyric-moments';

/** Intro 0 to 8, Verse 1 to 28, Chorus to 38, Tag to 42. */
const ORDER = ['intro', 'verse-1', 'chorus', 'tag'];

/**
 * With Verse 1 put first it runs from 0 to 20, so 20.5 is half a second into the intro that
 * follows it.
 */
const sourceAt = (planSec: number, changes: Partial<LyricSource> = {}, order = ORDER) =>
  lyricMoments(fullBandSong, order)(planSec, changes);

/**
 * The other views copy this one and change one field, so a different outcome at the same moment
 * comes from that field alone.
 */
const operator: LyricView = { linesPerPage: 4, chords: 'inline', musiciansView: 'pages', onCongregationScreen: false };
const congregation: LyricView = { ...operator, onCongregationScreen: true };
const corner: LyricView = { ...operator, chords: 'corner' };

/** The scene in a line: middle, then what else there is. */
function told({ main, top, cue, panel, credits }: LyricScene): string {
  const parts = [
    main === 'title' ? 'title' : (main?.id ?? 'nothing'),
    top && `top ${top.id}`,
    cue && (cue === 'pad' ? 'cue pad' : `cue ${cue.sectionId} ${cue.lineIndex}`),
    panel && `panel ${panel.length}`,
    credits && 'credits',
  ];
  // Parts that are null or false drop out, so the text names just what the scene holds.
  return parts.filter(Boolean).join(', ');
}

/**
 * Page verse-1-2, which the song would not show by itself at 2 seconds. The empty section only
 * satisfies the type of an indexed read.
 */
const pinned = sectionPage(fullBandSong.sections[2] ?? { id: '', lines: [], pages: [] }, 1, 4);

// Some cases share a moment and differ in the view: at 26 seconds, two before Verse 1 ends, the
// operator is told of the pad and the congregation is not. While a pad holds, even the panel and
// the credits are gone.
it.each<[what: string, source: LyricSource, view: LyricView, expected: string]>([
  ['an intro under the title', sourceAt(2), operator, 'title, top intro-instrumental, credits'],
  ['an intro after it', sourceAt(6), operator, 'nothing, top intro-instrumental, cue verse-1 0, credits'],
  ['the congregation’s intro', sourceAt(6), congregation, 'nothing, cue verse-1 0, credits'],
  ['a song that begins with singing', sourceAt(0, {}, ['verse-1']), operator, 'verse-1-0, credits'],
  ['chords later in a song', sourceAt(20.5, {}, ['verse-1', 'intro']), operator, 'intro-instrumental, credits'],
  ['the same without chords', sourceAt(20.5, {}, ['verse-1', 'intro']), congregation, 'nothing, credits'],
  ['chords in the corner', sourceAt(9), corner, 'verse-1-0, panel 4, credits'],
  ['a pad holding', sourceAt(27.999, { isHoldingPad: true, padHeldSec: 0.5 }), corner, 'nothing'],
  [
    'a pad over a held note',
    sourceAt(37.999, { isHoldingPad: true, padHeldSec: 0 }, ['tag', 'intro', 'verse-1']),
    corner,
    'nothing',
  ],
  ['the last seconds before a pad', sourceAt(26, { padAfterItemId: 'verse-1' }), operator, 'nothing, cue pad, credits'],
  ['the same for the congregation', sourceAt(26, { padAfterItemId: 'verse-1' }), congregation, 'nothing, credits'],
  ['the way back from a pad', sourceAt(1, { padReturn: { fromSec: 0, toSec: 4 } }), operator, 'nothing, credits'],
])('shows %s', (_, source, view, expected) => {
  expect(told(lyricScene(fullBandSong, source, view, null))).toBe(expected);
});

it('shows a pinned page alone, and none of a song whose chords are turned off', () => {
  // The pin takes the place of the title, but a holding pad hides even the pin.
  expect(told(lyricScene(fullBandSong, sourceAt(2), corner, pinned))).toBe('verse-1-2, panel 4, credits');
  expect(told(lyricScene(fullBandSong, sourceAt(2, { isHoldingPad: true, padHeldSec: 0 }), corner, pinned))).toBe(
    'nothing',
  );
  // With the full band's song, this moment and view also give the intro's chords on top.
  expect(told(lyricScene(pianoVersion, sourceAt(2), operator, null))).toBe('title, credits');
});

it('shows the credits at both ends of a play', () => {
  // In a play of 60 seconds the end mirrors the start: 56.5 is 3.5 before the end and gives 0.5,
  // just as 3.5 does.
  expect([0, 3, 3.5, 4, 30, 56, 56.5, 57, 60].map((sec) => creditsOpacity(sec, 60))).toEqual([
    1, 1, 0.5, 0, 0, 0, 0.5, 1, 1,
  ]);
});

describe('the musicians’ panel', () => {
  const pages = (planSec: number, withNext = true) => {
    const { position, arrangement } = sourceAt(planSec);
    const options = { linesPerPage: 4, withNext, recordingEndSec: null, padReturn: null } as const;
    return panelPages(fullBandSong, arrangement, position, options).map(({ page, title }) => `${title}: ${page.id}`);
  };

  // Verse 1's lines start at 8, 12 and 18. At 12.5 the last line of its first page is sung, so the
  // next page joins; at 18.5 it is the verse's last line, so the chorus does. At 25 no page is up,
  // and 41 lies in the Tag, after which nothing comes.
  it.each<[what: string, shown: string[], expected: string[]]>([
    ['the page up', pages(11), ['Verse 1: verse-1-0']],
    ['the next one from its last line on', pages(12.5), ['Verse 1: verse-1-0', 'next: verse-1-2']],
    ['only where pages turn', pages(12.5, false), ['Verse 1: verse-1-0']],
    ['the next section’s, by its name', pages(18.5), ['Verse 1: verse-1-2', 'Chorus: chorus-0']],
    ['the one to come while none is up', pages(25), ['next · Chorus: chorus-0']],
    ['nothing at the end', pages(41), []],
  ])('has %s', (_, shown, expected) => {
    expect(shown).toEqual(expected);
  });

  it('moves from line to line, over what has no words', () => {
    const { arrangement } = sourceAt(0, {}, ['verse-1', 'tag', 'chorus']);
    const rows = scrollRows(fullBandSong, plan(fullBandSong, arrangement, null), 1);
    // The tag has no words and gives no row. The chorus starts at 20 + 4 = 24, but its first line
    // already at 23.5.
    expect(rows.map((row) => (row.kind === 'line' ? row.planSec : row.label))).toEqual([
      'Verse 1',
      0,
      4,
      10,
      'Chorus',
      23.5,
      27,
    ]);
    // The row before, the row after and the share of the way between them, in the order of the
    // result's fields. 2 is halfway from 0 to 4; 16.75 is 6.75 of the 13.5 seconds from 10 to
    // 23.5, and the heading at index 4 is passed over.
    const at = (planSec: number) => Object.values(scrollPoint(rows, planSec));
    expect([at(-1), at(2), at(16.75), at(30)]).toEqual([
      [null, 1, 0],
      [1, 2, 0.5],
      [3, 5, 0.5],
      [6, null, 0],
    ]);
  });

  it('lists no more than 28 lines', () => {
    const { arrangement } = sourceAt(0, {}, []);
    // Nine repeats of nine lines would make 81. The limit of 28 is reached with three whole
    // repeats and one line of the fourth, hence four headings.
    const many = [...arrangement, ...Array.from({ length: 9 }, (_, index) => ({ id: `${index}`, sectionId: 'long' }))];
    const [line] = fullBandSong.sections[2]?.lines ?? [];
    const long = {
      ...fullBandSong,
      sections: fullBandSong.sections.map((section) =>
        section.id === 'tag' && line ? { ...section, id: 'long', lines: Array(9).fill(line) } : section,
      ),
    };
    const rows = scrollRows(long, plan(long, many, null), 2);
    expect(rows.filter(({ kind }) => kind === 'line')).toHaveLength(28);
    expect(rows.filter(({ kind }) => kind === 'heading')).toHaveLength(4);
  });
});
