import type { DesktopWindow } from './windows';

export type MenuRole =
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'pasteAndMatchStyle'
  | 'delete'
  | 'selectAll'
  | 'reload'
  | 'forceReload'
  | 'toggleDevTools'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen'
  | 'minimize'
  | 'zoom'
  | 'front'
  | 'close'
  | 'help';

export interface MenuItem {
  readonly type?: 'separator';
  readonly role?: MenuRole;
  readonly label?: string;
  /** Keys joined by "+", for example "Mod+Shift+N"; Mod is Command on macOS and Control elsewhere. */
  readonly accelerator?: string;
  readonly enabled?: boolean;
  readonly submenu?: readonly MenuItem[];
  click?(): void;
}

export interface DesktopMenus {
  /** Installs the application menu: its accelerators work in every window that takes the keyboard. */
  setApplicationMenu(template: readonly MenuItem[]): void;
  /** Draws the menu over the window at the pointer, or at a point of the page. */
  popup(window: DesktopWindow, template: readonly MenuItem[], at?: { x: number; y: number }): void;
}
