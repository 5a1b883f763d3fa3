/*
 * Checks stem pieces by exact frame numbers, from a single piece up to edits of a whole list.
 * Single pieces are read from a stem whose samples equal their own frame numbers, so a heard value
 * tells both the place and the level. The list tests read no sound: they compare what zip, laid,
 * hushed and ledInto return with lists written out by hand. The first three of these cut through
 * splitPiece, whose own cases stand before theirs.
 */
import { describe, expect, it } from 'vitest';
import { numberedStem } from '../testing/numbered-stem';
import { ledInto, openingRun } from './opening-run';
import { pieceAudio } from './piece-audio';
import { zip } from './piece-list';
import { endFrame, type StemPiece, splitPiece } from './stem-piece';
import { hushed, laid } from './vocal-edits';

const segment = (start: number, count: number): StemPiece => ({ kind: 'segment', start, count });
const silent = (count: number): StemPiece => ({ kind: 'silence', count });
const ramp = (start: number, count: number, from: number, to: number): StemPiece => ({
  kind: 'ramp',
  start,
  count,
  from,
  to,
});
/**
 * With 101 frames the last is number 100, so frames 0, 50 and 100 lie at progress 0, 0.5 and 1
 * exactly.
 */
const join: StemPiece = { kind: 'join', outStart: 100, inStart: 1100, count: 101 };
const fade: StemPiece = { kind: 'fade', start: 100, count: 101, fadeIn: false };
const note: StemPiece = { kind: 'overlap', outStart: 100, inStart: 1100, count: 101, tailFrom: 0, tailTo: 1 };

describe('a piece', () => {
  // The equal-power level halfway through a fall, cos(π/4). A ramp from 0 to 0.5 is only a quarter
  // down at its middle, hence cos(π/8) there.
  const root = Math.SQRT1_2;
  it.each<[string, StemPiece, first: number, middle: number, last: number]>([
    ['plays as recorded', segment(100, 101), 100, 150, 200],
    ['falls', fade, 100, 150 * root, 0],
    ['rises', { ...fade, fadeIn: true }, 0, 150 * root, 200],
    ['falls part of the way', ramp(100, 101, 0, 0.5), 100, 150 * Math.cos(Math.PI / 8), 200 * root],
    ['rises backwards', ramp(100, 101, 1, 0), 0, 150 * root, 200],
    ['crosses from one place to another', join, 100, (150 + 1150) * root, 1200],
    ['lets a note die over what plays', note, 100 + 1100, 150 * root + 1150, 1200],
    ['lets a note die alone', { ...note, inStart: null }, 100, 150 * root, 0],
    ['follows a pad', { ...fade, kind: 'shaped', from: 0, to: 2, envelope: up }, 0, 150 * 10 ** -0.5, 200],
  ])('%s', async (_what, piece, ...heard) => {
    const [plane] = await pieceAudio(piece, numberedStem());
    expect([0, 50, 100].map((frame) => plane?.[frame])).toEqual(heard.map((level) => expect.closeTo(level, 3)));
  });

  // A cut is placed at offset / count, so frame 50 of 101 gives 50 / 101, and both halves share
  // that value to keep the level continuous. An offset of 0 or of the full count would leave an
  // empty piece and gives null.
  it.each([
    [ramp(7, 100, 0, 1), 25, [ramp(7, 25, 0, 0.25), ramp(32, 75, 0.25, 1)]],
    [segment(7, 100), 25, [segment(7, 25), segment(32, 75)]],
    [
      note,
      50,
      [
        { ...note, count: 50, tailTo: 50 / 101 },
        { ...note, count: 51, outStart: 150, inStart: 1150, tailFrom: 50 / 101 },
      ],
    ],
    [segment(7, 100), 0, null],
    [segment(7, 100), 100, null],
    [fade, 50, [ramp(100, 50, 0, 50 / 101), ramp(150, 51, 50 / 101, 1)]],
    [join, 50, null],
  ])('%o is cut at %i', (piece, offset, parts) => expect(splitPiece(piece, offset)).toEqual(parts));

  // A join carries on from its incoming side, 1100 + 101 = 1201, and so does a note, unless
  // nothing plays under it: then 100 + 101 = 201. Silence has no recording frame and gives its
  // bare count.
  it('knows what follows it', () =>
    expect([segment(5, 10), silent(10), join, note, { ...note, inStart: null }].map(endFrame)).toEqual([
      15, 10, 1201, 1201, 201,
    ]));
});

/**
 * Halfway through its 2 seconds the expected level is -10 dB, half of db, which is a factor of 10
 * ** -0.5.
 */
const up = { kind: 'up', sec: 2, db: -20, openSec: 0 } as const;

describe('two lists', () => {
  it('are paired where either has a border', () => {
    expect(zip([segment(0, 30), join], [silent(10), segment(10, 20), join])).toEqual([
      { band: segment(0, 10), vocals: silent(10) },
      { band: segment(10, 20), vocals: segment(10, 20) },
      { band: join, vocals: join },
    ]);
  });
  // The first pair fails on its totals before anything is paired. The second is 101 frames on both
  // sides, but the segment's border at 50 would cut the join.
  it.each([
    ['unequal', [segment(0, 1000)], [segment(0, 999)]],
    ['a border within a join', [join], [segment(0, 50), segment(50, 51)]],
  ])('are refused: %s', (_what, band, vocals) => expect(zip(band, vocals)).toBeNull());
});

describe('a held note', () => {
  const tail = { at: 20, count: 40, outStart: 500, held: 0, fallen: 0 };
  // The list ends at 40, so only 20 of the note's 40 frames are laid. The fall is still measured
  // over all 40: each 10 frames take it 0.25 further, and it stops at 0.5.
  it('lies over what plays and over silence, up to the end of the list', () => {
    expect(laid(tail, [segment(0, 30), silent(10)])).toEqual([
      segment(0, 20),
      { kind: 'overlap', count: 10, outStart: 500, inStart: 20, tailFrom: 0, tailTo: 0.25 },
      { kind: 'overlap', count: 10, outStart: 510, inStart: null, tailFrom: 0.25, tailTo: 0.5 },
    ]);
  });
  // The fall has only the 20 frames after the hold, so 10 of them already bring it to 10 / 20 =
  // 0.5.
  it('falls only once it has been held', () => {
    expect(laid({ ...tail, held: 20, fallen: 0 }, [segment(0, 50)])).toEqual([
      segment(0, 20),
      { kind: 'overlap', count: 20, outStart: 500, inStart: 20, tailFrom: 0, tailTo: 0 },
      { kind: 'overlap', count: 10, outStart: 520, inStart: 40, tailFrom: 0, tailTo: 0.5 },
    ]);
  });
  // The note would end at 60, inside the join that starts at 30, so splitAt can't cut there and
  // the whole edit is refused.
  it('never lies over a join', () => expect(laid(tail, [segment(0, 30), join])).toBeNull());
  it('is nothing past the end', () => expect(laid(tail, [segment(0, 20)])).toEqual([segment(0, 20)]));
});

describe('a hush', () => {
  // Both edges lie outside the hush, 256 frames each: the fall starts at 1000 - 256 = 744 and the
  // rise ends at 1500 + 256 = 1756.
  it('falls out of singing and rises into it', () =>
    expect(hushed({ at: 1000, count: 500 }, [segment(0, 3000)])).toEqual([
      segment(0, 744),
      ramp(744, 256, 0, 1),
      silent(500),
      ramp(1500, 256, 1, 0),
      segment(1756, 1244),
    ]));
  it('needs no edge beside silence or a fade', () => {
    expect(hushed({ at: 10, count: 20 }, [silent(10), segment(10, 20), fade])).toEqual([silent(10), silent(20), fade]);
  });
});

describe('an opening run', () => {
  // The vocals' run starts at 96,000 - 24,000 = 72,000 and rises there, so the list's own fade
  // turns into a plain segment. The band's 512 frames are no more than two edges, so its run is
  // all silence and the list keeps its fade.
  it('leads the vocals further than the band, and neither rises again', () => {
    const list = [{ ...fade, start: 96_000, fadeIn: true }, segment(96_101, 899)];
    const vocals = ledInto(openingRun(24_000, 24_000, 96_000), list);
    const band = ledInto(openingRun(24_000, 512, 96_000), list);
    expect(vocals).toEqual([
      { kind: 'fade', start: 72_000, count: 256, fadeIn: true },
      segment(72_256, 23_744),
      segment(96_000, 101),
      segment(96_101, 899),
    ]);
    expect(band).toEqual([silent(24_000), ...list]);
  });
});
