/** Items whose label, keys and behaviour are the platform's own. */
export type StandardItem =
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
  readonly role?: StandardItem;
  readonly label?: string;
  /** Keys joined by "+"; Mod is Command on macOS and Control elsewhere. */
  readonly accelerator?: string;
  readonly enabled?: boolean;
  readonly submenu?: readonly MenuItem[];
  click?(): void;
}

export const separator: MenuItem = { type: 'separator' };

export const standard = (...roles: StandardItem[]): MenuItem[] => roles.map((role) => ({ role }));
