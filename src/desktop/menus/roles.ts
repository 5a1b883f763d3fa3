import type { MenuRole } from '../types';

export type EditCommand = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'pasteAndMatchStyle' | 'delete' | 'selectAll';

/** The window, its page and the application, as far as standard menu items act on them. */
export interface RoleTarget {
  edit(command: EditCommand): void;
  reload(options: { ignoreCache: boolean }): void;
  toggleDevTools(): void;
  /** 1 is the page's own size. */
  zoomFactor(): number;
  setZoomFactor(factor: number): void;
  toggleFullScreen(): void;
  toggleMaximized(): void;
  minimize(): void;
  close(): void;
  quit(): void;
}

interface StandardItem {
  readonly label: string;
  readonly accelerator?: string;
  /** The page does it by itself on this key: the menu only shows the key. */
  readonly pageHandlesKey?: true;
  /** Absent where only macOS has the item. */
  readonly act?: (target: RoleTarget) => void;
}

const ZOOM_STEP = 1.2 ** 0.5;
const SMALLEST_ZOOM = 0.25;
const LARGEST_ZOOM = 5;

export const standardItems: Readonly<Record<MenuRole, StandardItem>> = {
  about: { label: 'About' },
  services: { label: 'Services' },
  hide: { label: 'Hide' },
  hideOthers: { label: 'Hide Others' },
  unhide: { label: 'Show All' },
  quit: { label: 'Quit', accelerator: 'Mod+Q', act: (target) => target.quit() },
  undo: edit('undo', 'Undo', 'Mod+Z'),
  redo: edit('redo', 'Redo', 'Mod+Shift+Z'),
  cut: edit('cut', 'Cut', 'Mod+X'),
  copy: edit('copy', 'Copy', 'Mod+C'),
  paste: edit('paste', 'Paste', 'Mod+V'),
  pasteAndMatchStyle: edit('pasteAndMatchStyle', 'Paste and Match Style', 'Mod+Shift+V'),
  delete: { label: 'Delete', act: (target) => target.edit('delete') },
  selectAll: edit('selectAll', 'Select All', 'Mod+A'),
  reload: { label: 'Reload', accelerator: 'Mod+R', act: (target) => target.reload({ ignoreCache: false }) },
  forceReload: {
    label: 'Force Reload',
    accelerator: 'Mod+Shift+R',
    act: (target) => target.reload({ ignoreCache: true }),
  },
  // No key: applications keep one of their own for it, in builds without this item too.
  toggleDevTools: { label: 'Toggle Developer Tools', act: (target) => target.toggleDevTools() },
  resetZoom: { label: 'Actual Size', accelerator: 'Mod+0', act: (target) => target.setZoomFactor(1) },
  zoomIn: {
    label: 'Zoom In',
    accelerator: 'Mod+Plus',
    act: (target) => target.setZoomFactor(Math.min(LARGEST_ZOOM, target.zoomFactor() * ZOOM_STEP)),
  },
  zoomOut: {
    label: 'Zoom Out',
    accelerator: 'Mod+-',
    act: (target) => target.setZoomFactor(Math.max(SMALLEST_ZOOM, target.zoomFactor() / ZOOM_STEP)),
  },
  togglefullscreen: { label: 'Toggle Full Screen', accelerator: 'F11', act: (target) => target.toggleFullScreen() },
  minimize: { label: 'Minimize', accelerator: 'Mod+M', act: (target) => target.minimize() },
  zoom: { label: 'Zoom', act: (target) => target.toggleMaximized() },
  front: { label: 'Bring All to Front' },
  close: { label: 'Close', accelerator: 'Mod+W', act: (target) => target.close() },
  help: { label: 'Help' },
};

/** Does what the standard item is for. */
export function carryOutRole(role: MenuRole, target: RoleTarget): void {
  standardItems[role].act?.(target);
}

function edit(command: EditCommand, label: string, accelerator: string): StandardItem {
  return { label, accelerator, pageHandlesKey: true, act: (target) => target.edit(command) };
}
