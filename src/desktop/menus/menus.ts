/*
 * Joins menu templates with the callbacks that draw them and carry out their roles. The
 * application menu is flattened into a list of keys, which `pressKey` searches; a pop-up is handed
 * over as plain data, and the id that comes back is looked up in the same template. Both paths end
 * in `choose`, which keeps an item's error away from the caller.
 */
import type { DesktopMenus, DesktopWindow, KeyInput, MenuItem, MenuRole } from '../types';
import { matchesAccelerator } from './accelerator';
import { itemAt, type MenuModel, menuModel } from './model';
import { standardItems } from './roles';

export interface MenusOptions {
  readonly isMac: boolean;
  /** Draws the menu over the window; answers the chosen item's id, or null when the operator chose none. */
  readonly showMenu: (
    window: DesktopWindow,
    model: MenuModel,
    at: { x: number; y: number } | undefined,
  ) => Promise<string | null>;
  readonly performRole: (window: DesktopWindow, role: MenuRole) => void;
  /** Takes what an item threw. */
  readonly report: (error: unknown) => void;
}

export interface Menus extends DesktopMenus {
  /** Does what the application menu has under this key; answers whether it has anything. */
  pressKey(window: DesktopWindow, input: KeyInput): boolean;
}

export function createMenus({ isMac, showMenu, performRole, report }: MenusOptions): Menus {
  let keys: readonly { accelerator: string; item: MenuItem }[] = [];

  function choose(window: DesktopWindow, item: MenuItem): void {
    try {
      // An item's own `click` replaces its role; the two never run together.
      if (item.click) item.click();
      else if (item.role) performRole(window, item.role);
    } catch (error) {
      report(error);
    }
  }

  return {
    setApplicationMenu(template) {
      keys = keysOf(template);
    },
    popup(window, template, at) {
      showMenu(window, menuModel(template, isMac), at).then((id) => {
        const item = id === null ? undefined : itemAt(template, id);
        if (item) choose(window, item);
      }, report);
    },
    pressKey(window, input) {
      const found = keys.find(({ accelerator }) => matchesAccelerator(accelerator, input, isMac));
      if (found) choose(window, found.item);
      return found !== undefined;
    },
  };
}

function keysOf(template: readonly MenuItem[]): { accelerator: string; item: MenuItem }[] {
  return template.flatMap((item) => {
    // A disabled item takes its whole submenu with it. This is read when the menu is set, so a
    // later change to `enabled` counts only after the next `setApplicationMenu`.
    if (item.enabled === false) return [];
    const standard = item.role && standardItems[item.role];
    // A key given by the item itself is used even where the page handles the role's usual one.
    const accelerator = item.accelerator ?? (standard?.pageHandlesKey ? undefined : standard?.accelerator);
    return [...(accelerator ? [{ accelerator, item }] : []), ...keysOf(item.submenu ?? [])];
  });
}
