/*
 * Keeps a box of lyric pages in step with the song, rebuilding it only when the pages or their
 * titles change. Each draw takes the pinned page or asks `panelPages`, makes a block of each page
 * and sizes the box to the widest. When turning, the places seen before the rebuild become the
 * starting points of the animation.
 */
import type { PageSize } from '../../../shared/songs/lyrics/lyric-choices';
import { sectionOf } from '../../../shared/songs/lyrics/pages/placed-page';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { createStageElement } from '../../stack/stage-styles';
import { rowOf } from '../text/columns';
import { drawChord, drawRow } from '../text/draw-words';
import type { CornerPanel, PanelSetting } from './corner-panel';
import { createPanelBox, drawPanelTitle, panelSize } from './panel-box';
import { labelOf, panelPages, type TitledPage } from './panel-pages';
import { readPlaces, turnPages } from './turn-pages';

/** The page up now; turning, the next one waits beneath it and moves up into its place. */
export function createPagedPanel(
  { layer, song, measure, linesPerPage }: PanelSetting,
  { turning }: { turning: boolean },
): CornerPanel {
  const page = layer.ownerDocument;
  const box = createPanelBox(page);
  let drawn = '';

  return {
    draw(order, source, pinned) {
      const { position, recordingEndSec, padReturn } = source;
      const options = { linesPerPage, withNext: turning, recordingEndSec, padReturn };
      const pages = pinned
        ? [{ page: pinned, title: labelOf(song, pinned) }]
        : panelPages(song, order, position, options);
      // The position isn't part of the key, so further draws of the same pages end here and leave
      // a running turn alone.
      const key = pages.map(keyOf).join('|');
      if (key === drawn) return;
      drawn = key;

      // Has to come before `replaceChildren`, since a detached element has no place to measure.
      const places = turning ? readPlaces(box) : null;
      const blocks = pages.map((titled) => drawBlock(page, song, titled));
      const widest = Math.max(0, ...measure.widths(blocks));
      box.replaceChildren(...blocks);
      if (blocks.length === 0) {
        box.remove();
        return;
      }
      // The first page's line count sets the size for both blocks, while the width allows for the
      // wider of them.
      box.style.fontSize = panelSize(heightShare(pages[0]?.page.lineIndices.length ?? 0, linesPerPage), widest);
      layer.append(box);
      if (places) turnPages(box, places);
    },
    clear() {
      // Without this, drawing the same page after a clear would return early and show nothing.
      drawn = '';
      box.replaceChildren();
      box.remove();
    },
  };
}

/** A page of more lines has smaller ones. */
function heightShare(lines: number, linesPerPage: PageSize): number {
  // Four lines at four a page give min(0.135, 0.62 / 5) = 0.124, so about 0.033 of the stage's
  // height; three lines would give 0.155 and are held at 0.135.
  return 0.266 * Math.min(linesPerPage === 2 ? 0.16 : 0.135, 0.62 / (Math.max(1, lines) + 1));
}

function drawBlock(page: Document, song: SongPackage, { page: lyricPage, title }: TitledPage): HTMLElement {
  const { id, sectionId, lineIndices, isInstrumental } = lyricPage;
  const section = sectionOf(song, sectionId);
  const block = createStageElement(page, 'qx-panel-page');
  // `readPlaces` finds a page again by this id after a redraw.
  block.dataset.page = id;
  block.append(drawPanelTitle(page, title));
  if (isInstrumental) {
    const chords = createStageElement(page, 'qx-panel-chord-row');
    chords.append(...(section?.instrumentalChords ?? []).map(({ symbol }) => drawChord(page, symbol)));
    block.append(chords);
  }
  const lines = lineIndices.flatMap((index) => section?.lines[index] ?? []);
  block.append(...lines.map((line) => drawRow(page, rowOf(line), true)));
  return block;
}

function keyOf({ page, title }: TitledPage): string {
  return [page.id, page.lineIndices, title].join(':');
}
