import { createStageElement } from '../../stack/stage-styles';
import { drawText } from '../text/draw-words';
import { fittedSize } from '../text/measure';

/** The panel's widest extent, in stage widths. */
const WIDTH = 0.34;
/** Both of its inner margins, in sizes. */
const MARGINS_EM = 0.9;
/** Smaller, nobody could read it: in stage heights. */
const SMALLEST = 0.0079;

export function createPanelBox(page: Document): HTMLElement {
  return createStageElement(page, 'qx-corner-panel');
}

/** The size of a panel's letters, so that lines of that many sizes fit into it. */
export function panelSize(heightShare: number, widestEm: number): string {
  return `max(${100 * SMALLEST}cqh, ${fittedSize(heightShare, widestEm + MARGINS_EM, WIDTH)})`;
}

export function drawPanelTitle(page: Document, title: string): HTMLElement {
  return drawText(page, 'qx-panel-title', title);
}
