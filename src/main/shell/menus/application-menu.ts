/*
 * Builds the application menu as plain data: each menu has a function that takes the ports it
 * needs, and buildMenuTemplate puts the menus in order. Items with a role leave their behaviour to
 * the platform, while the others call a port when clicked. The platform, the packaging and the
 * brand's sections are read while building, so a change in them needs a new template.
 */
import type { MenuItem } from '../../../desktop/types';
import type { MenuAction } from '../../../shared/ipc/shell';
import type { Section } from '../../../shared/tenant/sections';
import { separator, standard } from './menu-item';

export interface ApplicationMenuPorts {
  readonly isMac: boolean;
  readonly isPackaged: boolean;
  readonly appName: string;
  /** The sections that the brand shows, in menu order. */
  readonly sections: readonly Section[];
  readonly supportEmail: string;
  readonly websiteUrl: string;
  sendAction(action: MenuAction): void;
  closeWindow(): void;
  /** Opens a link outside the application; it tells of its failures itself. */
  openExternal(url: string): Promise<void>;
}

/** The application menu: on macOS it is seen, elsewhere its keys work in every window. */
export function buildMenuTemplate(ports: ApplicationMenuPorts): MenuItem[] {
  // The menu in front exists on macOS alone and moves the others by one: View is at index 3 there
  // and at 2 elsewhere.
  return [
    ...(ports.isMac ? [applicationItems(ports)] : []),
    fileMenu(ports),
    editMenu(ports),
    viewMenu(ports),
    windowMenu(ports),
    helpMenu(ports),
  ];
}

const applicationItems = ({ appName }: ApplicationMenuPorts): MenuItem => ({
  label: appName,
  submenu: [
    ...standard('about'),
    separator,
    ...standard('services'),
    separator,
    ...standard('hide', 'hideOthers', 'unhide'),
    separator,
    ...standard('quit'),
  ],
});

/**
 * Close Window calls a port instead of using the platform's role, so what closing means is up to
 * the caller.
 */
const fileMenu = ({ sendAction, closeWindow }: ApplicationMenuPorts): MenuItem => ({
  label: 'File',
  submenu: [
    { label: 'New Playlist', accelerator: 'Mod+N', click: () => sendAction({ action: 'new-playlist' }) },
    separator,
    { label: 'Close Window', accelerator: 'Mod+W', click: closeWindow },
    separator,
    { label: 'Sign out…', click: () => sendAction({ action: 'sign-out' }) },
  ],
});

const editMenu = ({ isMac }: ApplicationMenuPorts): MenuItem => ({
  label: 'Edit',
  submenu: [
    ...standard('undo', 'redo'),
    separator,
    ...standard('cut', 'copy', 'paste'),
    ...(isMac
      ? standard('pasteAndMatchStyle', 'delete', 'selectAll')
      : [...standard('delete'), separator, ...standard('selectAll')]),
  ],
});

/**
 * The keys follow the position and not the section: the first gets Mod+1, the second Mod+2, so
 * another order moves the keys too. The developer items leave a packaged build together with their
 * separator, so that no two separators meet.
 */
const viewMenu = ({ sections, isPackaged, sendAction }: ApplicationMenuPorts): MenuItem => ({
  label: 'View',
  submenu: [
    ...sections.map(({ name, label }, index) => ({
      label,
      accelerator: `Mod+${index + 1}`,
      // Sends the section's name; the label is only for show.
      click: () => sendAction({ action: 'navigate', section: name }),
    })),
    separator,
    ...(isPackaged ? [] : [...standard('reload', 'forceReload', 'toggleDevTools'), separator]),
    ...standard('resetZoom', 'zoomIn', 'zoomOut'),
    separator,
    ...standard('togglefullscreen'),
  ],
});

const windowMenu = ({ isMac }: ApplicationMenuPorts): MenuItem => ({
  label: 'Window',
  submenu: [...standard('minimize', 'zoom'), ...(isMac ? [separator, ...standard('front')] : standard('close'))],
});

const helpMenu = ({ appName, supportEmail, websiteUrl, openExternal }: ApplicationMenuPorts): MenuItem => {
  // Makes the click handler for a link. The port has already told of a failure, so the rejection
  // ends here; without the catch it would surface as an unhandled one.
  const opens = (url: string) => () => void openExternal(url).catch(() => undefined);
  return {
    role: 'help',
    submenu: [
      { label: `${appName} Help`, click: opens(websiteUrl) },
      { label: 'Contact Support', click: opens(`mailto:${supportEmail}`) },
      separator,
      { label: 'Visit Website', click: opens(websiteUrl) },
    ],
  };
};
