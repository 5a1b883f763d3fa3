import type { MenuModel } from '../../menus/model';
import { createPanel, EDGE, element, type Panel, type Row, select, styleSheet } from './menu-panel';

/** Time to cross a neighbouring item on the way into an open submenu. */
const HOVER_MS = 150;

let closeOpenMenu: () => void = () => undefined;

/**
 * Draws a menu at a point of the window and answers the id of the item that the operator chose, or null.
 * The keyboard focus and the selection stay where they are, so that the item can act on them.
 */
export function showMenu(model: MenuModel, at: { x: number; y: number }): Promise<string | null> {
  closeOpenMenu();
  return new Promise((resolve) => {
    const host = document.createElement('desktop-menu');
    const root = host.attachShadow({ mode: 'closed' });
    root.adoptedStyleSheets = [styleSheet()];
    const backdrop = element('div', 'backdrop');
    root.append(backdrop);
    const panels: Panel[] = [];
    const listening = new AbortController();
    let hover = 0;

    function finish(id: string | null): void {
      clearTimeout(hover);
      listening.abort();
      host.remove();
      closeOpenMenu = () => undefined;
      resolve(id);
    }

    function openPanel(entries: MenuModel, place: (size: DOMRect) => { x: number; y: number }): void {
      const depth = panels.length;
      const panel = createPanel(entries);
      root.append(panel.element);
      const { x, y } = place(panel.element.getBoundingClientRect());
      panel.element.style.left = `${x}px`;
      panel.element.style.top = `${y}px`;
      panels.push(panel);
      for (const row of panel.rows) {
        // A pointer that rests where the menu opens has chosen nothing.
        row.element.addEventListener('pointermove', () => {
          const isOnTop = depth === panels.length - 1;
          if (isOnTop && panel.selected === row) return;
          clearTimeout(hover);
          if (isOnTop) select(panel, row);
          hover = window.setTimeout(() => {
            const isOpen = panel.selected === row && panels.length > depth + 1;
            if (isOpen) return;
            closePanelsAbove(depth);
            select(panel, row);
            openSubmenu(panel, row);
          }, HOVER_MS);
        });
        row.element.addEventListener('click', () => {
          closePanelsAbove(depth);
          select(panel, row);
          choose(panel, row);
        });
      }
    }

    function openSubmenu(panel: Panel, row: Row): void {
      if (!row.entry.enabled || row.entry.submenu.length === 0) return;
      const beside = row.element.getBoundingClientRect();
      const parent = panel.element.getBoundingClientRect();
      openPanel(row.entry.submenu, (size) => ({
        x: parent.right + size.width <= innerWidth ? parent.right - EDGE : Math.max(0, parent.left - size.width + EDGE),
        y: keepWithin(beside.top - EDGE, size.height, innerHeight),
      }));
    }

    function choose(panel: Panel, row: Row): void {
      if (!row.entry.enabled) return;
      if (row.entry.submenu.length > 0) openSubmenu(panel, row);
      else finish(row.entry.id);
    }

    function closePanelsAbove(depth: number): void {
      for (const panel of panels.splice(depth + 1)) panel.element.remove();
    }

    function pressKey(key: string): void {
      const panel = panels.at(-1);
      if (!panel) return;
      const { selected } = panel;
      if (key === 'Escape' && panels.length === 1) finish(null);
      else if (key === 'Escape' || key === 'ArrowLeft') closePanelsAbove(Math.max(0, panels.length - 2));
      else if (selected && takesRow(key, selected)) chooseByKey(panel, selected);
      else {
        const row = rowFor(key, panel);
        if (row) select(panel, row);
      }
    }

    function chooseByKey(panel: Panel, row: Row): void {
      const depth = panels.length;
      choose(panel, row);
      if (panels.length > depth) pressKey('ArrowDown');
    }

    const onWindow = { capture: true, signal: listening.signal };
    addEventListener(
      'keydown',
      (event) => {
        event.preventDefault();
        event.stopImmediatePropagation();
        clearTimeout(hover);
        pressKey(event.key);
      },
      onWindow,
    );
    addEventListener('blur', () => finish(null), onWindow);
    addEventListener('resize', () => finish(null), onWindow);
    // A press would take the focus, and with it the selection, from the text that the menu is about.
    host.addEventListener('mousedown', (event) => event.preventDefault());
    host.addEventListener('contextmenu', (event) => event.preventDefault());
    backdrop.addEventListener('mousedown', () => finish(null));

    closeOpenMenu = () => finish(null);
    placeOnTop(host);
    openPanel(model, (size) => ({
      x: at.x + size.width <= innerWidth ? at.x : Math.max(0, at.x - size.width),
      y: keepWithin(at.y, size.height, innerHeight),
    }));
  });
}

const takesRow = (key: string, { entry }: Row): boolean =>
  key === 'Enter' || key === ' ' || (key === 'ArrowRight' && entry.submenu.length > 0);

/** The row that a key leads to: round and round, to either end, or to the next whose name begins so. */
function rowFor(key: string, { rows, selected }: Panel): Row | undefined {
  const enabled = rows.filter(({ entry }) => entry.enabled);
  const current = selected ? enabled.indexOf(selected) : -1;
  if (key === 'ArrowDown') return enabled[(current + 1) % enabled.length];
  if (key === 'ArrowUp') return enabled.at(current < 1 ? -1 : current - 1);
  if (key === 'Home') return enabled[0];
  if (key === 'End') return enabled.at(-1);
  if (key.length !== 1) return undefined;
  const startsWithKey = ({ entry }: Row) => entry.label.toLowerCase().startsWith(key.toLowerCase());
  return [...enabled.slice(current + 1), ...enabled].find(startsWithKey);
}

/** Above everything the page shows: what lies outside an open modal dialog can't be pressed. */
function placeOnTop(host: HTMLElement): void {
  const modal = [...document.querySelectorAll('dialog:modal')].at(-1);
  (modal ?? document.documentElement).append(host);
  host.popover = 'manual';
  host.showPopover();
}

/** The start that keeps a length within a room, from its beginning when it is too long. */
function keepWithin(start: number, length: number, room: number): number {
  return Math.max(EDGE, Math.min(start, room - length - EDGE));
}
