/*
 * Builds the elements of one menu list, marks its selected row and supplies the style sheet.
 * `createPanel` draws the entries in order and returns rows that tie each item to its element;
 * `select` then moves the mark among them. Nothing here listens for keys or the pointer, or puts a
 * panel into the document: that is left to the caller.
 */
import type { MenuEntry, MenuModel } from '../../menus/model';

type MenuItemEntry = Extract<MenuEntry, { type: 'item' }>;

export interface Row {
  readonly entry: MenuItemEntry;
  readonly element: HTMLElement;
}

/** One list of a menu; the selected row is the one that Enter chooses. */
export interface Panel {
  readonly element: HTMLElement;
  /**
   * Disabled items are among them, separators are not. An item, a separator and an item give two
   * rows but three child elements, so positions in the two differ.
   */
  readonly rows: readonly Row[];
  /**
   * Change it through `select`, which keeps the `selected` class in step; null until then.
   */
  selected: Row | null;
}

/** Free room around a menu, and how far a submenu overlaps its parent. */
export const EDGE = 4;

export function createPanel(entries: MenuModel): Panel {
  const panel = element('div', 'panel');
  panel.role = 'menu';
  const rows: Row[] = [];
  for (const entry of entries) {
    if (entry.type === 'separator') {
      panel.append(element('hr', ''));
      continue;
    }
    const row = element('div', 'row');
    row.role = 'menuitem';
    row.ariaDisabled = String(!entry.enabled);
    // Without keys the span stays empty, and the `.keys:empty` rule hides it.
    row.append(element('span', 'label', entry.label), element('span', 'keys', entry.keys));
    if (entry.submenu.length > 0) row.append(element('span', 'arrow', '›'));
    panel.append(row);
    rows.push({ entry, element: row });
  }
  return { element: panel, rows, selected: null };
}

/**
 * Doesn't ask whether the row is enabled; the style sheet merely leaves a disabled one without its
 * highlight. The old mark goes first, so selecting the same row again keeps it marked.
 */
export function select(panel: Panel, row: Row): void {
  panel.selected?.element.classList.remove('selected');
  panel.selected = row;
  row.element.classList.add('selected');
  row.element.scrollIntoView({ block: 'nearest' });
}

export function element(tag: string, className: string, text = ''): HTMLElement {
  const made = document.createElement(tag);
  made.className = className;
  // Set as text, so markup in a label is shown as written.
  made.textContent = text;
  return made;
}

/** As light or dark as the page. Made in script, since a page's security policy may refuse a style element. */
export function styleSheet(): CSSStyleSheet {
  const sheet = new CSSStyleSheet();
  // Inside a shadow tree, `!important` makes the `:host` rules win over the page's own rules for
  // the host element. With an `EDGE` of 4 a panel may be as high as the window less 8 pixels; a
  // longer list scrolls.
  sheet.replaceSync(`
    :host {
      all: initial !important;
      color-scheme: inherit !important;
      position: fixed !important;
      inset: 0 !important;
      --paper: light-dark(#ffffff, #2b2d31);
      --ink: light-dark(#1f2328, #e8eaed);
      --faint: light-dark(#7a828c, #868c95);
      --line: light-dark(#d9dde2, #43464c);
      --mark: light-dark(#2f6fde, #3b76dc);
    }
    .backdrop { position: fixed; inset: 0; }
    .panel {
      position: fixed;
      box-sizing: border-box;
      min-width: 180px;
      max-width: 420px;
      max-height: calc(100vh - ${2 * EDGE}px);
      overflow-y: auto;
      padding: 4px;
      border: 1px solid var(--line);
      border-radius: 8px;
      background: var(--paper);
      color: var(--ink);
      font: 13px/1.4 system-ui, sans-serif;
      user-select: none;
      cursor: default;
      box-shadow: 0 6px 24px rgb(0 0 0 / 0.28);
    }
    .row { display: flex; align-items: center; gap: 24px; padding: 4px 10px; border-radius: 5px; }
    .label { flex: 1; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
    .keys { color: var(--faint); white-space: nowrap; }
    .keys:empty { display: none; }
    [aria-disabled='true'] { color: var(--faint); }
    .selected:not([aria-disabled='true']) { background: var(--mark); color: #ffffff; }
    .selected:not([aria-disabled='true']) .keys { color: inherit; }
    hr { margin: 4px 6px; border: 0; border-top: 1px solid var(--line); }
  `);
  return sheet;
}
