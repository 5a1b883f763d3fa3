import stageCss from './stage.css?raw';

const STYLE_ID = 'qx-engine-stage-style';

/** Lays out the engine's elements in a page, whose own rules stay as they are. One sheet serves all its engines. */
export function ensureStageStyles(page: Document): void {
  ensureStyles(page, STYLE_ID, stageCss);
}

/** Adds a sheet to a page that doesn't have it yet. */
export function ensureStyles(page: Document, id: string, css: string): void {
  if (page.getElementById(id)) return;
  const style = page.createElement('style');
  style.id = id;
  style.textContent = css;
  page.head.append(style);
}

export function createStageElement(page: Document, className: string): HTMLElement {
  const element = page.createElement('div');
  element.className = className;
  return element;
}
