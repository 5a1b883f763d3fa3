/*
 * Turns a scene's parts into new elements and fits the font size of pages, chords and cue to the
 * stage by their measured width. Creating the painter lays out the song's pages up front,
 * measuring the same row markup that is shown later, so `main` only looks a page up by its id.
 * Chords and cue are measured when they are drawn. The sizes hold for the face in use at that
 * time, so a change of face needs a new painter.
 */
import type { ChordMode, PageSize } from '../../shared/songs/lyrics/lyric-choices';
import { sectionOf } from '../../shared/songs/lyrics/pages/placed-page';
import type { LyricPage } from '../../shared/songs/lyrics/pages/section-pages';
import type { SongPackage } from '../../shared/songs/package/manifest';
import { createStageElement } from '../stack/stage-styles';
import type { LyricScene } from './lyric-scene';
import { openingOf } from './text/break-rows';
import { rowOf, type WordRow } from './text/columns';
import { drawChord, drawRow, drawText } from './text/draw-words';
import { fittedSize, type Measure } from './text/measure';
import { setPages } from './text/set-pages';

/** Draws the parts of a scene, each at a size that follows the stage's. */
export interface ScenePainter {
  main(main: LyricScene['main']): HTMLElement | null;
  top(page: LyricPage | null): HTMLElement | null;
  cue(cue: LyricScene['cue']): HTMLElement | null;
}

export interface PainterOptions {
  readonly page: Document;
  readonly song: SongPackage;
  readonly chords: ChordMode;
  readonly linesPerPage: PageSize;
  readonly measure: Measure;
}

/** What the words in the middle have of the stage: beside the musicians' panel, or above the cue. */
const AREAS = {
  corner: { width: 0.6, height: 0.74 },
  open: { width: 1, height: 0.87 },
};

/** Of the area's height: the words' size at the most, and all their rows together. */
const WORDS = 0.147;
const ROWS = 0.8;
/** Of the area's width. */
const ROW_WIDTH = 0.84;
/** In sizes, without and with chords. */
const ROW_HEIGHTS = { plain: 1.22, chorded: 2.15 };

const CHORD_ROW = 0.12;
/**
 * A share of the whole stage's height, while CHORD_ROW is taken of the area's: 0.87 × 0.12 gives
 * 0.104.
 */
const TOP_ROW = 0.072;
const CUE = 0.045;
/**
 * Of the stage's width. A cue of 26 sizes at 0.045 would take 1.17 stage heights, but 0.52 of a
 * 16:9 width is only 0.92.
 */
const CUE_WIDTH = 0.52;
/** In sizes: a longer one would be drawn too small to be read. */
const CUE_LONGEST = 26;
const CUE_CHORD_COUNT = 4;
const PAD_CUE = 'Pad…';
const STAGE_RATIO = 16 / 9;

export function createScenePainter({ page, song, chords, linesPerPage, measure }: PainterOptions): ScenePainter {
  const area = chords === 'corner' ? AREAS.corner : AREAS.open;
  const withChords = chords === 'inline';
  const draw = (row: WordRow) => drawRow(page, row, withChords);
  // Lengths are in stage heights, so the width is multiplied by the ratio. Plain rows in the open
  // area have 1.49 by 0.70 at a size of 0.128: one row takes 0.128 × 1.22 = 0.156, which leaves
  // height for four at full size.
  const room = {
    width: area.width * ROW_WIDTH * STAGE_RATIO,
    height: area.height * ROWS,
    size: area.height * WORDS,
    rowHeight: withChords ? ROW_HEIGHTS.chorded : ROW_HEIGHTS.plain,
  };
  const pages = setPages(song, linesPerPage, room, (rows) => measure.widths(rows.map(draw)));

  function drawPage({ id }: LyricPage): HTMLElement | null {
    const set = pages.get(id);
    if (!set) return null;
    const element = createStageElement(page, 'qx-lyric-page');
    element.style.fontSize = fittedSize(set.size, set.widest, area.width * ROW_WIDTH);
    // Rows are drawn anew for each showing, as an element has one parent and an earlier drawing
    // may still be fading out.
    element.append(...set.rows.map(draw));
    return element;
  }

  function drawChords({ sectionId }: LyricPage, heightShare: number): HTMLElement {
    const row = createStageElement(page, 'qx-lyric-chord-row');
    const symbols = sectionOf(song, sectionId)?.instrumentalChords ?? [];
    row.append(...symbols.map(({ symbol }) => drawChord(page, symbol)));
    // The symbols must be in the row before it is measured.
    row.style.fontSize = fittedSize(heightShare, measure.widths([row])[0] ?? 0, 0.9);
    return row;
  }

  /** A line, or as much from its beginning as can be read in the corner. */
  function drawOpening(line: WordRow): HTMLElement {
    const isLong = (row: WordRow) => (measure.widths([draw(row)])[0] ?? 0) > CUE_LONGEST;
    // Cuts at most twice: if a line of 60 sizes has an opening of 30, that is cut again, while an
    // opening of 25 stays.
    const half = isLong(line) ? openingOf(line) : line;
    return draw(isLong(half) ? openingOf(half) : half);
  }

  function drawCue(cue: NonNullable<LyricScene['cue']>): HTMLElement | null {
    if (cue === 'pad') return drawText(page, 'qx-lyric-word', PAD_CUE);
    const section = sectionOf(song, cue.sectionId);
    // A null index means there is no line to quote, so the section's label and up to four of its
    // chords stand for it.
    if (cue.lineIndex !== null) {
      const line = section?.lines[cue.lineIndex];
      return line ? drawOpening(rowOf(line)) : null;
    }
    const opening = createStageElement(page, 'qx-lyric-cue-chords');
    const symbols = section?.instrumentalChords?.slice(0, CUE_CHORD_COUNT) ?? [];
    opening.append(
      drawText(page, 'qx-lyric-word', `${section?.label} ·`),
      ...symbols.map(({ symbol }) => drawChord(page, symbol)),
    );
    // Without a section there is no label to show, so what was built is dropped.
    return section ? opening : null;
  }

  return {
    main(main) {
      if (main === null) return null;
      const middle = createStageElement(page, 'qx-lyric-main');
      const drawn =
        main === 'title'
          ? drawText(page, 'qx-lyric-title', song.title)
          : main.isInstrumental
            ? drawChords(main, area.height * CHORD_ROW)
            : drawPage(main);
      // A page without set rows leaves the middle empty; only a null `main` gives no element at
      // all.
      if (drawn) middle.append(drawn);
      return middle;
    },
    top(instrumental) {
      if (!instrumental) return null;
      const strip = createStageElement(page, 'qx-lyric-top');
      strip.append(drawChords(instrumental, TOP_ROW));
      return strip;
    },
    cue(cue) {
      const drawn = cue && drawCue(cue);
      if (!drawn) return null;
      const corner = createStageElement(page, 'qx-lyric-cue');
      corner.append(drawn);
      corner.style.fontSize = fittedSize(CUE, measure.widths([corner])[0] ?? 0, CUE_WIDTH);
      return corner;
    },
  };
}
