import { plan } from '../../../shared/songs/plan/song-plan';
import { createStageElement } from '../../stack/stage-styles';
import { rowOf } from '../text/columns';
import { drawRow } from '../text/draw-words';
import type { CornerPanel, PanelSetting } from './corner-panel';
import { createPanelBox, drawPanelTitle, panelSize } from './panel-box';
import { type ScrollPoint, type ScrollRow, scrollPoint, scrollRows } from './scroll-rows';

/** The heights of the column's rows, in sizes. */
const LINE_EM = 2.3;
const HEADING_EM = 0.85;
/** Above a heading that isn't the first. */
const HEADING_GAP_EM = 0.85;

/** In stage heights. */
const SIZE = 0.04;

/** A column of lines that moves on with the music, the one being sung always at the same height. */
export function createScrollingPanel({ layer, song, measure }: PanelSetting): CornerPanel {
  const page = layer.ownerDocument;
  const box = createPanelBox(page);
  const view = createStageElement(page, 'qx-panel-view');
  const column = createStageElement(page, 'qx-panel-column');
  view.append(column);
  box.append(view);
  let drawn = '';
  let rows: readonly ScrollRow[] = [];
  /** Where each row begins, in sizes from the column's top. */
  let tops: readonly number[] = [];
  let marked: number | null | undefined;

  function build(next: readonly ScrollRow[]) {
    rows = next;
    marked = undefined;
    if (rows.length === 0) {
      box.remove();
      return;
    }
    const heights = rows.map(({ kind }, index) =>
      kind === 'line' ? LINE_EM : HEADING_EM + (index > 0 ? HEADING_GAP_EM : 0),
    );
    tops = heights.map((_, index) => heights.slice(0, index).reduce((sum, height) => sum + height, 0));
    const elements = rows.map((row, index) => {
      const element = createStageElement(page, row.kind === 'line' ? 'qx-panel-row' : 'qx-panel-heading');
      element.style.height = `${heights[index]}em`;
      element.append(row.kind === 'line' ? drawRow(page, rowOf(row.line), true) : drawPanelTitle(page, row.label));
      return element;
    });
    const widest = Math.max(0, ...measure.widths(elements));
    column.replaceChildren(...elements);
    view.style.width = `${widest}em`;
    box.style.fontSize = panelSize(SIZE, widest);
    layer.append(box);
  }

  /** What was sung is dimmest, what is to come clearer, what is being sung clearest. */
  function mark(current: number | null) {
    if (marked === current) return;
    marked = current;
    for (const [index, element] of [...column.children].entries()) {
      element.classList.toggle('qx-panel-sung', current !== null && index < current);
      element.classList.toggle('qx-panel-now', index === current);
    }
  }

  return {
    draw(order, { position, recordingEndSec }) {
      const key = [position.itemIndex, ...order.map(({ id, sectionId }) => `${id}:${sectionId}`)].join('|');
      if (key !== drawn) build(scrollRows(song, plan(song, order, recordingEndSec), position.itemIndex));
      drawn = key;
      const point = scrollPoint(rows, position.planSec);
      column.style.setProperty('--focus', focusOf(point, tops).toFixed(3));
      mark(point.current);
    },
    clear() {
      drawn = '';
      box.remove();
    },
  };
}

function focusOf({ current, next, progress }: ScrollPoint, tops: readonly number[]): number {
  const to = tops[next ?? -1];
  const from = tops[current ?? -1] ?? to ?? 0;
  return from + ((to ?? from) - from) * progress;
}
