import stageCss from './stage.css?raw';

const STYLE_ID = 'qx-engine-stage-style';

/** Lays out the engine's elements in a page, whose own rules stay as they are. One sheet serves all its engines. */
export function ensureStageStyles(page: Document): void {
  if (page.getElementById(STYLE_ID)) return;
  const style = page.createElement('style');
  style.id = STYLE_ID;
  style.textContent = stageCss;
  page.head.append(style);
}

export function createStageElement(page: Document, className: string): HTMLElement {
  const element = page.createElement('div');
  element.className = className;
  return element;
}
